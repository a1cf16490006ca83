import { foldText } from '../../../../foundation/searchWords.ts';

export interface MatchSegment {
  text: string;
  isMatch: boolean;
}

/** Where a text holds what is searched for. */
export function matchSegmentsOf(text: string, query: string, locale: string): MatchSegment[] {
  const wanted = foldText(query.trim(), locale);
  const searched = foldText(text, locale);
  // If folding has changed the text's length, its positions would mark the wrong letters.
  if (wanted === '' || searched.length !== text.length) return [{ text, isMatch: false }];
  const segments: MatchSegment[] = [];
  let from = 0;
  for (let at = searched.indexOf(wanted); at >= 0; at = searched.indexOf(wanted, from)) {
    segments.push({ text: text.slice(from, at), isMatch: false });
    from = at + wanted.length;
    segments.push({ text: text.slice(at, from), isMatch: true });
  }
  segments.push({ text: text.slice(from), isMatch: false });
  return segments.filter((segment) => segment.text !== '');
}
