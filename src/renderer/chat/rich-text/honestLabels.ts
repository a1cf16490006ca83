import {
  looksLikeWebAddress,
  normalizeWebAddress,
  realAddressOf,
} from '../../../foundation/model/links/webAddress.ts';
import type { RichTextNode } from '../../client/rich-text/richTextDoc.ts';

const hrefOf = ({ type, marks }: RichTextNode) =>
  type === 'text' ? marks?.findLast((mark) => mark.type === 'link')?.attrs?.href : undefined;

/** A label that is an address gives way to the real one. Adjacent links count as one label, as they do for the eye. */
export function withHonestLabels(nodes: readonly RichTextNode[]): readonly RichTextNode[] {
  const runs: RichTextNode[][] = [];
  for (const node of nodes) {
    const run = runs.at(-1);
    if (run?.[0] && hrefOf(run[0]) !== undefined && hrefOf(node) !== undefined) run.push(node);
    else runs.push([node]);
  }
  return runs.flatMap((run) => {
    const hrefs = [...new Set(run.flatMap((node) => hrefOf(node) ?? []))];
    const label = run.map(({ text = '' }) => text).join('');
    if (hrefs.length === 0 || !looksLikeWebAddress(label)) return run;
    const claimed = [label, `https://${label}`, `http://${label}`].map(normalizeWebAddress);
    const isHonest = hrefs.every((href) => claimed.includes(realAddressOf(href)));
    if (isHonest) return run;
    return hrefs.map((href) => ({
      type: 'text',
      text: realAddressOf(href),
      marks: [{ type: 'link', attrs: { href } }],
    }));
  });
}
