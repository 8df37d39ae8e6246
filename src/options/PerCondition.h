#pragma once

#include "products/StandardSample.h"

constexpr ECondition BOTH_CONDITIONS[] = {ECondition::Main, ECondition::Light};

template<class T>
struct TPerCondition {
    T main;
    T light;

    T& operator[](ECondition condition) { return condition == ECondition::Main ? main : light; }
    const T& operator[](ECondition condition) const { return condition == ECondition::Main ? main : light; }
};
