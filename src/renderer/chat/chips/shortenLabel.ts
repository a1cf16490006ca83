const graphemes = new Intl.Segmenter();

/** Shortens a label to one line of at most `mostCharacters`, and never cuts within a character. */
export function shortenLabel(label: string, mostCharacters = 48): string {
  const line = label
    .slice(0, mostCharacters * 16)
    .replace(/\s+/g, ' ')
    .trim();
  if (line.length <= mostCharacters) return line;
  const [last, beyond] = [...graphemes.segment(line)].slice(mostCharacters - 1);
  return beyond ? `${line.slice(0, last?.index).trimEnd()}…` : line;
}
