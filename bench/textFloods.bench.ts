import { markdownToPlainText } from '../src/foundation/plain-text/plainText.ts';
import { estimateMarkdownHeight } from '../src/renderer/chat/rows/estimates/markdown.ts';
import { checkRatio } from './ratio.ts';

// A message may repeat any piece of syntax without end. Reading one long flood must cost about as much as reading
// ten that are a tenth as long; a reader that looks back or ahead for each piece takes ten times that.
const pieces = [
  '[',
  '[a](',
  '[a](()',
  '[a](https://a)',
  '![](',
  '<a ',
  '<a',
  '<b>',
  '<http://',
  'http://',
  '` ',
  '\\',
  '\\`',
  '*a ',
  '_',
  ' ',
  '\n ',
  '> ',
  '- ',
  '|',
  '```\n',
  '&',
  '](',
  '-',
  ':',
  '`',
  '\n|a',
  '\n - a',
];
const leads = ['a', '[a](', '` ', '|', '|-'];
const REPEATS = 50_000;

const readers = {
  'plain text': (text: string) =>
    markdownToPlainText(text, Infinity, 'lines', { dropLineEndLinkLabels: true }),
  'height estimate': (text: string) => estimateMarkdownHeight(text),
};

/** The best of three, and at least a millisecond: below that the ratio is noise. */
function floodMs(read: (text: string) => unknown, piece: string, parts: number): number {
  const texts = leads.map((lead) => `${lead}${piece.repeat(REPEATS / parts)}x\``);
  const once = () => {
    const beganAt = performance.now();
    for (let part = 0; part < parts; part++) for (const text of texts) read(text);
    return performance.now() - beganAt;
  };
  return Math.max(1, Math.min(once(), once(), once()));
}

for (const [name, read] of Object.entries(readers)) {
  const floods = pieces.map((piece) => ({
    piece,
    longMs: floodMs(read, piece, 1),
    shortMs: floodMs(read, piece, 10),
  }));
  const worst = floods.reduce((one, other) =>
    other.longMs / other.shortMs > one.longMs / one.shortMs ? other : one,
  );
  checkRatio(`${name}, worst flood ${JSON.stringify(worst.piece)}`, 'ms', [worst.longMs], [worst.shortMs], 4);
}
