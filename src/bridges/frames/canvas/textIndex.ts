/** People who look at the page don't read the text in these. */
const EXCLUDED = 'script, style, noscript, template, textarea, select';

interface IndexedNode {
  node: Text;
  start: number;
  /** For each folded unit, the offset of the unit that it came from. Null while they are the same. */
  origins: number[] | null;
}

interface TextIndex {
  text: string;
  nodes: IndexedNode[];
}

function fold(text: string): { folded: string; origins: number[] | null } {
  const folded = text.toLowerCase();
  if (folded.length === text.length) return { folded, origins: null };
  const origins: number[] = [];
  let [joined, at] = ['', 0];
  for (const character of text) {
    const lower = character.toLowerCase();
    for (let unit = 0; unit < lower.length; unit++) origins.push(at);
    joined += lower;
    at += character.length;
  }
  return { folded: joined, origins: [...origins, at] };
}

const isShown = ({ parentElement }: Text) =>
  parentElement !== null &&
  !parentElement.closest(EXCLUDED) &&
  parentElement.checkVisibility({ visibilityProperty: true });

/** All the text that shows, in lower case, and the nodes that it comes from. */
export function indexText(): TextIndex {
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const nodes: IndexedNode[] = [];
  let text = '';
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    if (!isShown(node)) continue;
    const { folded, origins } = fold(node.data);
    nodes.push({ node, start: text.length, origins });
    text += folded;
  }
  return { text, nodes };
}

function positionOf({ nodes }: TextIndex, offset: number): { node: Text; offset: number } | undefined {
  let [low, high] = [0, nodes.length - 1];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (nodes[middle]!.start <= offset) low = middle;
    else high = middle - 1;
  }
  const found = nodes[low];
  if (!found) return undefined;
  const within = offset - found.start;
  return { node: found.node, offset: Math.min(found.origins?.[within] ?? within, found.node.length) };
}

export function rangeOf(index: TextIndex, start: number, length: number): Range | undefined {
  const first = positionOf(index, start);
  const last = positionOf(index, start + length - 1);
  if (!first || !last || start + length > index.text.length) return undefined;
  const range = document.createRange();
  range.setStart(first.node, first.offset);
  // A letter of two units ends after both.
  const letter = String.fromCodePoint(last.node.data.codePointAt(last.offset) ?? 0);
  range.setEnd(last.node, Math.min(last.offset + letter.length, last.node.length));
  return range;
}

/** Undefined when the place isn't among the text that shows. */
export function offsetOf({ nodes }: TextIndex, node: Node, offset: number): number | undefined {
  const found = nodes.find((one) => one.node === node);
  if (!found) return undefined;
  const within = found.origins ? found.origins.indexOf(offset) : offset;
  return within < 0 ? undefined : found.start + within;
}
