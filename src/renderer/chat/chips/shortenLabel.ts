const graphemes = new Intl.Segmenter();

/** One line of at most so many characters, cut between two of them. */
export function shortenLabel(label: string, mostCharacters = 48): string {
  const line = label
    .slice(0, mostCharacters * 16)
    .replace(/\s+/g, ' ')
    .trim();
  if (line.length <= mostCharacters) return line;
  const [last, beyond] = [...graphemes.segment(line)].slice(mostCharacters - 1);
  return beyond ? `${line.slice(0, last?.index).trimEnd()}…` : line;
}
