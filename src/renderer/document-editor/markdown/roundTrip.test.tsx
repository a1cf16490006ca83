import { Editor } from '@tiptap/core';
import { expect, onTestFinished, test } from 'vitest';
import { DOCUMENT_SAMPLES } from '../../../local-cloud/documents/documentSamples.ts';
import { markdownExtensions } from '../documentExtensions.ts';
import { DataFenceNode } from '../drawn-blocks/dataFenceNode.ts';
import { createBlockWriter } from './blockWriter.ts';
import { createImageExtensions } from './image.ts';
import { loadMarkdownInSlices } from './loadInSlices.ts';
import { markdownContextOf } from './parseSegment.ts';
import { createSourceBlocks } from './sourceBlocks.ts';

async function open(source: string) {
  const editor = new Editor({
    extensions: [
      ...markdownExtensions(),
      ...createImageExtensions((address) => address, { figure: true }),
      DataFenceNode.configure({ renderers: { bars: true } }),
    ],
  });
  onTestFinished(() => editor.destroy());
  const blocks = createSourceBlocks();
  await new Promise<void>((resolve) => {
    const load = { firstSegmentChars: 20, minSegmentChars: 20 };
    loadMarkdownInSlices(editor, source, (read) => resolve(blocks.note(read)), load);
  });
  const writer = createBlockWriter(editor, markdownContextOf(source));
  const find = (text: string) => {
    let place: { from: number; to: number; block: number } | undefined;
    editor.state.doc.descendants((node, position) => {
      const at = node.text?.indexOf(text) ?? -1;
      const from = position + at;
      if (at >= 0) place ??= { from, to: from + text.length, block: editor.state.doc.resolve(from).index(0) };
    });
    if (!place) throw new Error(`“${text}” isn’t shown`);
    return place;
  };
  const { view } = editor;
  return {
    shown: () => editor.getText(),
    write: () => blocks.write(editor.state.doc, writer),
    /** Adds a sign to single words of up to `most` blocks, then to all of them, and gives the text each time. */
    *insertions(sign: string, most: number) {
      const before = view.state;
      const blockEnds = before.doc.children.map((block, index, all) => {
        const start = all.slice(0, index).reduce((sum, { nodeSize }) => sum + nodeSize, 0);
        const ends: number[] = [];
        block.descendants(({ text, marks }, offset) => {
          // Changing a bare address would turn it into a link with other words.
          if (marks.some(({ type }) => type.name === 'link')) return;
          const word = /\p{L}{2,}/u.exec(text ?? '');
          if (word) ends.push(start + 1 + offset + word.index + word[0].length);
        });
        return ends.slice(0, 5);
      });
      const step = Math.ceil(blockEnds.length / most);
      const places = blockEnds.filter((_, index) => index % step === 0).flat();
      for (const changed of [...places.map((place) => [place]), places.toReversed()]) {
        if (changed.length === 0) continue;
        const { tr } = before;
        for (const place of changed) tr.insertText(sign, place);
        view.dispatch(tr);
        yield blocks.write(editor.state.doc, writer);
        view.updateState(before);
      }
    },
    replace(before: string, after: string) {
      const { from, to } = find(before);
      view.dispatch(view.state.tr.insertText(after, from, to));
    },
    run(text: string, command: (editor: Editor) => unknown) {
      const { from, to } = find(text);
      editor.commands.setTextSelection({ from, to });
      command(editor);
    },
    removeBlock(text: string) {
      const { doc, tr } = view.state;
      const from = doc.children.slice(0, find(text).block).reduce((sum, { nodeSize }) => sum + nodeSize, 0);
      view.dispatch(tr.delete(from, from + doc.child(find(text).block).nodeSize));
    },
    addAfter(text: string, added: string) {
      const end = view.state.doc.resolve(find(text).from).end(1) + 1;
      view.dispatch(
        view.state.tr.insert(end, editor.schema.node('paragraph', null, editor.schema.text(added))),
      );
    },
  };
}

/** Each line has something that reading and rewriting markdown would change. */
const QUIRKS = `---
author: Wren
---

The plan
========

A line that goes on
in the next one, with a <kbd>key</kbd> and a note[^1].

<!-- a comment -->

| Poster     | Prints |
|:-----------|-------:|
| Moth       |     60 |
| \`a \\| b\` |     40 |


* __bold__ item
    * below it

+ \`code\` first

  later paragraph

1) one
1) two

- [x] done
- [ ] open

\`\`\`bars
Board | 412 | £412
\`\`\`

***

> quoted
> twice

~~~sh
npm start
~~~

<details><summary>More</summary>Hidden text</details>

See [the printer][printer] and **Note** \`char*\`.

[^1]: Foot.

[printer]: https://printer.example/orders "Orders"

## Last ##
`;

const sums = 'A day has 24*60*60 seconds, and *one* thing 10<sup>3</sup> uses.\n';
const texts = {
  ...DOCUMENT_SAMPLES,
  sums,
  quirks: QUIRKS,
  blank: '\n\n',
  line: 'One line',
  cut: QUIRKS.trimEnd(),
};
test.each(Object.entries(texts))(
  '“%s” is written back unchanged, and changing a word changes only that word',
  async (_, source) => {
    const { write, insertions } = await open(source);
    expect(write()).toBe(source);
    for (const changed of insertions('¤', 40)) {
      expect(changed.replaceAll('¤', '')).toBe(source);
      expect(changed).not.toBe(source);
    }
  },
);

test.each(
  'The plan|line that|the next|key|note|Moth|60|bold|below|code|later|one|two|done|open|412|quoted|twice|start|Hidden|printer|Note|char|Foot|Last'.split(
    '|',
  ),
)('changing “%s” changes its line alone', async (word) => {
  const { replace, write } = await open(QUIRKS);
  replace(word, 'xyz');
  const before = QUIRKS.split('\n');
  const changed = write()
    .split('\n')
    .flatMap((line, index) => (line === before[index] ? [] : [[before[index], line]]));
  const at = before.findIndex((line) => line.includes(word) && line !== 'author: Wren');
  expect(changed).toEqual([[before[at], before[at]!.replace(word, 'xyz')]]);
});

test('words added in two rows of a table stand right behind what was there', async () => {
  const { replace, write } = await open(QUIRKS.replace('| Moth ', '| Pear       |     80 |\n| Moth '));
  replace('Pear', 'Pear on grey');
  replace('Moth', 'Moth in gold');
  expect(write()).toContain('| Pear on grey       |     80 |\n| Moth in gold       |     60 |\n');
});

const WATER = 'Water is H<sub>2</sub>O and <mark>wet</mark> and cold.';
const LONG_LIST = `* First\n${'* H<sub>2</sub>O, as wet as ever, and no colder than before\n'.repeat(700)}`;
const TABLE = '| a | b |\n|---|:-:|\n| Ice melts | H<sub>2</sub>O |\n';
const DETAILS = '<details>\n<summary>In depth, 2 * 3</summary>\n\nText\n\n</details>\n';
const bold = (editor: Editor) => editor.commands.toggleBold();
const italic = (editor: Editor) => editor.commands.toggleItalic();
const cut = (editor: Editor) => editor.commands.deleteSelection();
const heading = (editor: Editor) => editor.commands.toggleHeading({ level: 2 });
const space = (editor: Editor) => editor.commands.insertContentAt(editor.state.selection.to, ' ');
const enter = (editor: Editor) =>
  editor.chain().setTextSelection(editor.state.selection.from).splitBlock().run();
const LINKED = 'https://a.example/_b_/c';
const address = (editor: Editor) =>
  editor.commands.insertContent({
    type: 'text',
    text: LINKED,
    marks: [{ type: 'link', attrs: { href: LINKED } }],
  });
const item = (editor: Editor) =>
  editor.chain().setTextSelection(editor.state.selection.from).splitListItem('listItem').run();
test.each([
  ['a space at the end', WATER, 'cold.', space, WATER],
  ['a space in a long list', LONG_LIST, 'First', space, LONG_LIST.replace('First', 'First ')],
  ['an address', 'See it now', 'it', address, `See [https://a.example/\\_b\\_/c](${LINKED}) now`],
  ['a new paragraph', WATER, 'wet', enter, WATER.replace('<mark>', '\n\n<mark>')],
  ['a new line in a cell', TABLE, 'melts', enter, TABLE.replace(' melts', '<br>melts')],
  ['a bold word in a line', WATER, 'wet', bold, WATER.replace('wet', '**wet**')],
  ['a bold word', DETAILS, 'depth', bold, DETAILS.replace('depth', '<strong>depth</strong>')],
  ['part of a word in italics', DETAILS, 'dep', italic, DETAILS.replace('dep', '<em>dep</em>')],
  ['a word less', DETAILS, 'depth', cut, DETAILS.replace('depth', '')],
  ['a new paragraph in italics', '_Moth_ or _pear_', 'ar', enter, '_Moth_ or _pe_\n\n_ar_'],
  ['a new item', '2. Ann and Ben\n7. Cem\n', 'Ben', item, '2. Ann and \n3. Ben\n7. Cem\n'],
  ['a heading of two lines', 'One\ntwo\n', 'One', heading, '## One two\n'],
  ['a bold end of a word', 'Run deploy.sh now\n', '.sh n', bold, 'Run deploy<strong>.sh n</strong>ow\n'],
  [
    'another kind of list',
    '* Moths\n* [![Pear](a.png)](b.md) <img src="c.png" width="20">\n',
    'Moths',
    (editor: Editor) => editor.commands.toggleOrderedList(),
    '1. Moths\n2. [![Pear](a.png)](b.md) <img src="c.png" width="20">\n',
  ],
  [
    'one more item',
    '* Moths\n* Pears\n\nFigs\n',
    'Figs',
    (editor: Editor) => editor.commands.toggleBulletList(),
    '* Moths\n* Pears\n* Figs\n',
  ],
  ['a heading with a line break', 'One  \ntwo\n', 'One', heading, '## One<br>two\n'],
])('%s leaves everything around it unchanged', async (_, source, text, command, wanted) => {
  const { run, write } = await open(source);
  run(text, command);
  expect(write()).toBe(wanted);
});

test('adding or removing blocks keeps the comments and link definitions between the others', async () => {
  const source = 'One\n\n<!-- kept -->\n\nTwo\n\n[a]: https://a.example\n\nThree [link][a]\n';
  const first = await open(source);
  first.removeBlock('Two');
  expect(first.write()).toBe('One\n\n<!-- kept -->\n\n[a]: https://a.example\n\nThree [link][a]\n');
  const second = await open(source);
  second.addAfter('Three', 'Four *stars*');
  second.addAfter('One', 'New');
  expect(second.write()).toBe(
    'One\n\n<!-- kept -->\n\nNew\n\nTwo\n\n[a]: https://a.example\n\nThree [link][a]\n\nFour \\*stars\\*\n',
  );
});

test('named entities such as “&mdash;” are shown as characters, except in code', async () => {
  const { shown } = await open(
    'A &mdash; **B&hellip;** &copy;&nbsp;C &amp;mdash; &amp; &unknown; \\&euro; `&mdash;`\n\n[&euro;5](a.md)\n',
  );
  expect(shown()).toBe('A — B… ©\u00A0C &mdash; & &unknown; &euro; &mdash;\n\n€5');
});

test.each([
  ['1. A **bold** word\n2. [A link](a.md)\n', 'A bold word\n\nA link'],
  ['H<sub>[2](a.md) and **this**</sub>O', 'H2 and thisO'],
  ['24*60*60 *s*, *4*5*, 10<sup>-3</sup>, 1<sup>st</sup>', '24*60*60 s, 4*5, 10⁻³, 1st'],
  ['<details><summary>Old prices</summary>Were higher.</details>', 'Old prices\n\nWere higher.'],
])('%j is shown without its markup', async (source, text) => {
  const { shown } = await open(source);
  expect(
    shown()
      .trim()
      .replace(/\n{2,}/g, '\n\n'),
  ).toBe(text);
});
