/** The flag of a country: each letter of its code becomes the regional indicator of that letter. */
export function getEmojiFromIso2CharactersCode(code: string | null | undefined): string | undefined {
  if (!code) return undefined
  const indicators = Array.from(code.toUpperCase(), (letter) => letter.charCodeAt(0) + 127397)
  return String.fromCodePoint(...indicators)
}
