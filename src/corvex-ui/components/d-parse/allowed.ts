const splitWords = (text: string): string[] => text.trim().split(/\s+/)

/** Elements that editors write, even old ones. Others are removed, but their text stays. */
export const ALLOWED_TAGS = splitWords(`
  h1 h2 h3 h4 h5 h6 p div section article aside header footer main nav hgroup address blockquote pre hr br wbr center details summary
  ul ol li dl dt dd dir menu figure figcaption img video audio source a
  table caption colgroup col thead tbody tfoot tr th td
  span font b strong i em u s strike del ins big small sub sup mark q cite abbr acronym dfn code kbd samp var tt time bdi bdo nobr ruby rt rp
`)

export const ALLOWED_ATTR = splitWords(`
  style align valign bgcolor color face size width height border cellpadding cellspacing colspan rowspan span nowrap noshade clear
  title alt lang dir type start value reversed open hidden href src poster controls autoplay loop muted playsinline preload
`)

/** CSS functions that can't load anything. Without a function, a value can't either. */
const safeFunctions = new RegExp(
  `^(${[
    'rgba?|hsla?|hwb|(ok)?(lab|lch)|color(-mix)?',
    'calc|min|max|clamp',
    '(-webkit-)?(repeating-)?(linear|radial|conic)-gradient',
    'matrix(3d)?|(translate|scale|rotate)([xyz]|3d)?|skew[xy]?|perspective',
    'repeat|minmax|fit-content',
    'rect|inset|circle|ellipse|polygon',
    'blur|brightness|contrast|drop-shadow|grayscale|hue-rotate|invert|opacity|saturate|sepia',
  ].join('|')})?$`,
  'i',
)

/** Expects a value as parsed by the browser: one with a variable is empty, and not safe. */
export function isSafeStyle(value: string): boolean {
  return (
    Boolean(value) &&
    !value.includes('\\') &&
    [...value.matchAll(/(?<![^\s(),])([^\s(),]*)\(/g)].every(([, name]) => safeFunctions.test(name!))
  )
}
