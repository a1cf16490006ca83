/** The text of one rendered row, lowered, with the way back to its nodes. */
export interface RowTextIndex {
  nodes: readonly Text[];
  loweredText: string;
  loweredStarts: readonly number[];
  /** For each lowered code unit of a node, where its character starts in the node. Null where nothing moved. */
  unitMaps: readonly (readonly number[] | null)[];
}

export interface FindHit {
  rowKey: string;
  /** Counted from 0 within the row. */
  occurrence: number;
}

export interface IndexedRow {
  element: Element;
  index: RowTextIndex;
  /** What can be marked only as a whole, such as text fields. */
  fields: readonly HTMLElement[];
}

export interface FoundInRows {
  ranges: Range[];
  fields: HTMLElement[];
  currentRange: Range | null;
  currentField: HTMLElement | null;
}

/** The lower case of a sigma depends on its position in the word, which may differ in the query. */
export const lowerForFind = (text: string, locale: string): string =>
  text.toLocaleLowerCase(locale).replaceAll('ς', 'σ');

/** From the left and never overlapping. Counting and painting both go by this. */
export function occurrencesOf(loweredQuery: string, loweredText: string): number[] {
  const starts: number[] = [];
  if (loweredQuery.trim() === '') return starts;
  const next = (from: number) => loweredText.indexOf(loweredQuery, from);
  for (let start = next(0); start !== -1; start = next(start + loweredQuery.length)) starts.push(start);
  return starts;
}

export function indexRowText(nodes: readonly Text[], locale: string): RowTextIndex {
  const joined = nodes.map(({ data }) => data).join('');
  const lowered = lowerForFind(joined, locale);
  const keptLength = lowered.length === joined.length;
  const parts = nodes.map(({ data }) =>
    keptLength ? { text: data, unitMap: null } : lowerNode(data, locale),
  );
  let length = 0;
  return {
    nodes,
    loweredText: keptLength ? lowered : parts.map(({ text }) => text).join(''),
    loweredStarts: parts.map(({ text }) => (length += text.length) - text.length),
    unitMaps: parts.map(({ unitMap }) => unitMap),
  };
}

function lowerNode(data: string, locale: string): { text: string; unitMap: number[] | null } {
  const whole = lowerForFind(data, locale);
  if (whole.length === data.length) return { text: whole, unitMap: null };
  let text = '';
  const unitMap: number[] = [];
  // With its marks, since they bear on how a letter lowers.
  for (const { index, 0: character } of data.matchAll(/.\p{M}*/gsu)) {
    text += lowerForFind(character, locale);
    while (unitMap.length < text.length) unitMap.push(index);
  }
  return { text, unitMap };
}

const fieldTextOf = (field: HTMLElement): string =>
  field instanceof HTMLTextAreaElement ? field.value : (field.dataset['findField'] ?? '');

export function findMatchesInRows(
  query: string,
  locale: string,
  rowsOf: () => readonly IndexedRow[],
  current: FindHit | null,
): FoundInRows {
  const lowered = lowerForFind(query, locale);
  const all: FoundInRows = { ranges: [], fields: [], currentRange: null, currentField: null };
  for (const { element, index, fields } of lowered.trim() === '' ? [] : rowsOf()) {
    const found = rangesOf(index, occurrencesOf(lowered, index.loweredText), lowered.length);
    for (const range of found) all.ranges.push(range);
    const inFields = fields.flatMap((field) =>
      occurrencesOf(lowered, lowerForFind(fieldTextOf(field), locale)).map(() => field),
    );
    all.fields.push(...new Set(inFields));
    if (!current || element.getAttribute('data-row-key') !== current.rowKey) continue;
    const hit = [...found, ...inFields].toSorted(inReadingOrder)[current.occurrence] ?? null;
    if (hit instanceof Range) all.currentRange = hit;
    else all.currentField = hit;
  }
  return all;
}

const nodeOf = (hit: Range | HTMLElement): Node => (hit instanceof Range ? hit.startContainer : hit);
function inReadingOrder(one: Range | HTMLElement, other: Range | HTMLElement): number {
  const place = nodeOf(one).compareDocumentPosition(nodeOf(other));
  if (place & Node.DOCUMENT_POSITION_PRECEDING) return 1;
  return place & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 0;
}

/** Where hits of one length lie in the nodes. `starts` are places in the lowered text, in rising order. */
export function rangesOf(index: RowTextIndex, starts: readonly number[], length: number): Range[] {
  const placeOf = createPlaceCursor(index);
  return starts.map((start) => {
    const [first, last] = [placeOf(start), placeOf(start + length - 1)];
    const range = first.node.ownerDocument.createRange();
    range.setStart(first.node, first.start);
    range.setEnd(last.node, last.end);
    return range;
  });
}

/** Finds the character that a lowered code unit came from. Units must be asked for in rising order. */
function createPlaceCursor({ nodes, loweredStarts, unitMaps }: RowTextIndex) {
  let at = 0;
  return (unit: number) => {
    while ((loweredStarts[at + 1] ?? Infinity) <= unit) at++;
    const [node, unitMap, offset] = [nodes[at]!, unitMaps[at], unit - loweredStarts[at]!];
    if (!unitMap) return { node, start: offset, end: offset + 1 };
    let after = offset + 1;
    while (unitMap[after] === unitMap[offset]) after++;
    return { node, start: unitMap[offset]!, end: unitMap[after] ?? node.length };
  };
}
