const LONGEST = 500;

/** Somebody else's text, as one line of reasonable length. */
export function displayText(text: string): string {
  const line = text.replace(/[\p{Cc}\p{Cf}\s]+/gu, ' ').trim();
  const shown = Array.from(line.slice(0, LONGEST * 2));
  return shown.length > LONGEST ? `${shown.slice(0, LONGEST - 1).join('')}…` : line;
}
