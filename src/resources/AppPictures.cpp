#include "resources/WyvRes.h"

#include "app/Ids.h"

// The spectrum of a steel under the program's name, and a light strip for two lines of text.
static constexpr std::string_view SPLASH =
    "<svg xmlns='http://www.w3.org/2000/svg' width='480' height='288'>"
    "<path d='M0 0h480v236H0z' fill='#1d3b53'/><path d='M0 236h480v52H0z' fill='#f4f6fa'/>"
    "<text x='32' y='74' font-family='sans-serif' font-size='46' font-weight='bold' fill='#fff'>Wyv</text>"
    "<text x='34' y='106' font-family='sans-serif' font-size='15' fill='#a9cbe8'>X-ray fluorescence analysis</text>"
    "<path fill='#ffc857' d='"
    "M0 236 0 231 22 231 24 230 62 230 64 228 66 223 68 214 70 208 72 213 74 223 76 228 78 230 86 230 88 229 90 229 "
    "92 226 94 220 96 217 98 220 100 226 102 228 104 229 126 229 128 228 156 228 158 227 160 225 162 216 164 197 166 "
    "173 168 161 170 173 172 197 174 216 176 224 178 226 180 224 182 219 184 213 186 211 188 213 190 219 192 224 194 "
    "226 202 226 204 224 206 219 208 202 210 170 212 131 214 114 216 131 218 169 220 202 222 218 224 224 226 225 230 "
    "225 232 224 234 220 236 213 238 205 240 201 242 205 244 213 246 220 248 223 250 224 254 224 256 221 258 213 260 "
    "201 262 187 264 180 266 187 268 201 270 213 272 220 274 223 276 224 282 224 284 223 286 221 288 218 290 215 292 "
    "213 294 215 296 218 298 221 300 223 302 224 346 224 348 225 382 225 384 226 390 226 392 225 394 224 396 222 398 "
    "218 400 213 402 209 404 207 406 209 408 213 410 218 412 222 414 225 416 226 418 226 420 227 428 227 430 226 432 "
    "226 434 224 436 223 438 221 440 220 442 221 444 223 446 225 448 226 450 227 452 228 472 228 474 229 480 229 480 "
    "236z "
    "'/></svg>";

static constexpr TPictureResource PICTURES[] = {
    {IDB_SPLASH, SPLASH},
};

const std::span<const TPictureResource> AppPictures = PICTURES;
