/**
 * Puts values in place of the placeholders of a text. Where several keys match, the first one given wins;
 * what has been put in is not searched again.
 */
export function stringReplace(text: string, replacements?: Record<string, string | number>): string {
  if (!replacements) return text
  const keys = Object.keys(replacements).map((key) => key.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))
  return text.replace(new RegExp(keys.join('|'), 'g'), (key) => String(replacements[key]))
}
