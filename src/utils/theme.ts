import { shallowReactive } from 'vue'
import { setStyleVariables } from '@/shell/system'
import { hexToRgb, rgbToHex } from './colours'
import { themes, type ThemeName, type ThemePalette } from './palettes'

const currentPalette = shallowReactive({ ...themes.default })
/** The current palette; reactive. */
export const color: ThemePalette = currentPalette

function luminance(hex: string): number {
  const [r, g, b] = hexToRgb(hex).map((part) => (part <= 10 ? part / 3294.6 : ((part / 255 + 0.055) / 1.055) ** 2.4)) as [
    number,
    number,
    number,
  ]
  return 0.2126 * r + 0.7152 * g + 0.0722 * b
}

export function contrast(a: string, b: string): number {
  const [dark, light] = [luminance(a), luminance(b)].sort((x, y) => x - y) as [number, number]
  return (light + 0.05) / (dark + 0.05)
}

/** Darkens a colour until it is readable on the background. Equal steps for red, green and blue keep it vivid. */
function toReadableColour(colour: string, ground: string, ratio = 4.5): string {
  let text = colour
  for (let darkening = 2; contrast(text, ground) < ratio && darkening < 256; darkening += 2) {
    text = rgbToHex(
      hexToRgb(colour)
        .map((part) => Math.max(0, part - darkening))
        .join(','),
    )
  }
  return text
}

/** Lightens a colour for the background of labels and selected rows, as some palettes have strong ones. */
function toBackgroundColour(colour: string): string {
  let ground = colour
  for (let whiteShare = 0.05; contrast(ground, '#ffffff') > 1.2; whiteShare += 0.05) {
    ground = rgbToHex(
      hexToRgb(colour)
        .map((part) => Math.round(part + (255 - part) * whiteShare))
        .join(','),
    )
  }
  return ground
}

const types = ['primary', 'info', 'warning', 'error', 'success', 'brand'] as const

/** The CSS variables for all colours; app.css explains them. */
export function createStyleVariables(palette: ThemePalette): Record<string, string> {
  const all: Record<string, string> = {
    '--ground': palette.bgColor,
    '--text': palette.mainColor,
    '--content': toReadableColour(palette.contentColor, palette.bgColor, 4.8),
    '--tips': toReadableColour(palette.tipsColor, palette.bgColor, 4.8),
    '--light': palette.lightColor,
    '--line': palette.borderColor,
  }
  for (const type of types) {
    // White text on strong colours, which are darkened if necessary; dark text on light ones. The primary colour always counts as strong: a
    // pale main button looks disabled.
    const isStrong = type === 'primary' || contrast(palette[type], '#ffffff') >= 3
    all[`--${type}`] = isStrong ? toReadableColour(palette[type], '#ffffff') : palette[type]
    all[`--on-${type}`] = isStrong ? '#ffffff' : toReadableColour(palette[type], palette[type], 7)
    const ground = toBackgroundColour(palette[`${type}Light`])
    all[`--${type}-text`] = toReadableColour(palette[type], ground)
    all[`--${type}-dark`] = palette[`${type}Dark`]
    all[`--${type}-disabled`] = palette[`${type}Disabled`]
    all[`--${type}-light`] = ground
  }
  return all
}

/** Applies the colours of a theme to the whole app. */
export function applyTheme(name: ThemeName = 'default'): void {
  Object.assign(currentPalette, themes[name])
  setStyleVariables(createStyleVariables(currentPalette))
}
