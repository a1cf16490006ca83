import type { DesignSelection } from '../../../foundation/frames/canvasFrame.ts';

const SEPARATOR = ' · ';
const LEAST_QUOTE = 24;

const cut = (text: string, most: number) =>
  text.length <= most ? text : most < 1 ? '' : `${text.slice(0, most - 1).trimEnd()}…`;

/** Names what was picked, together with the elements that hold it. */
export function canvasElementLabel({ stack, kind, tag, text }: DesignSelection, most = 80): string {
  const labels = stack.map(({ label }) => label).filter(Boolean);
  const [first = ''] = labels;
  if (kind === 'text' && text !== '') {
    const quoted = `“${text}”`;
    const quote = cut(quoted, Math.max(LEAST_QUOTE, most - SEPARATOR.length - first.length));
    const label = cut(first, most - SEPARATOR.length - quote.length);
    return label === '' ? cut(quoted, most) : label + SEPARATOR + quote;
  }
  if (labels.length === 0) return tag === '' ? '' : `<${tag}>`;
  while (labels.length > 1 && labels.join(SEPARATOR).length > most) labels.pop();
  return cut(labels.join(SEPARATOR), most);
}
