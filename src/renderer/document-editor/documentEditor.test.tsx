import type { Editor } from '@tiptap/core';
import { TextSelection } from '@tiptap/pm/state';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mergeDocuments } from '../../foundation/model/documents/mergeDocuments.ts';
import { createCell } from '../../foundation/resources/cell.ts';
import type { DocumentContext } from './documentContext.ts';
import { openDocumentEditor } from './documentEditor.ts';
import { searchOf } from './find.ts';
import type { CitationLinkOptions } from './links/citationLink.tsx';
import type { DocumentMedia } from './markdown/image.ts';
import { createNodePortals } from './nodePortals.tsx';

async function open(source: string, linkOptions: Partial<CitationLinkOptions> = {}) {
  const element = document.body.appendChild(document.createElement('div'));
  const onLinkClick = vi.fn();
  const opened = await new Promise<ReturnType<typeof openDocumentEditor>>((resolve, reject) => {
    const editor = openDocumentEditor({
      element,
      source,
      label: 'Plan',
      portals: createNodePortals(),
      context: createCell<DocumentContext>({ editable: true, isStreaming: false }),
      media: createCell<DocumentMedia>({
        status: 'ready',
        urls: new Map([['moth.png', 'https://a.example/moth']]),
      }),
      links: { onLinkClick, richLinkPresentationProvider: { resolve: () => undefined }, ...linkOptions },
      scroller: { current: null },
      onLoaded: () => resolve(editor),
      onFailed: reject,
      onEdit: () => {},
    });
    expect(editor.editor.isEditable).toBe(false);
  });
  onTestFinished(() => {
    opened.destroy();
    element.remove();
  });
  const { editor } = opened;
  return {
    ...opened,
    element,
    onLinkClick,
    /** Types after the given words. */
    type(after: string, text: string) {
      editor.state.doc.descendants((node, position) => {
        const at = node.text?.indexOf(after) ?? -1;
        if (at < 0) return;
        const caret = TextSelection.create(editor.state.doc, position + at + after.length);
        editor.view.dispatch(editor.state.tr.setSelection(caret).insertText(text));
      });
    },
  };
}

test('another version is merged around the caret, and undo reverts only what was typed', async () => {
  const { editor, read, show, type } = await open('One two, as ever.\n\nThree.\n\n- a\n- b\n');
  // What is typed within half a second is undone as one.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now());
  type('One', ' and');
  show((current) =>
    current.replace('Three.', 'Three, new.\n\nFour.').replace('One', 'Uno').replace('two', 'two too'),
  );
  editor.view.dispatch(editor.state.tr.insertText('!'));
  expect(read()).toBe('Uno and! two too, as ever.\n\nThree, new.\n\nFour.\n\n- a\n- b\n');
  editor.commands.undo();
  expect(read()).toBe('Uno two too, as ever.\n\nThree, new.\n\nFour.\n\n- a\n- b\n');
});

test.each([
  [' Two', ' and a half.', 'One. Two and a half. Three.\n'],
  [' ', 'Two.', 'One. Two. Three.\n'],
])('typing goes on after %j at a paragraph’s end when others add a sentence', async (...typed) => {
  const [first, then, source] = typed;
  const { editor, read, show, type } = await open('One.\n');
  type('One.', first);
  show((current) => `${current.trimEnd()} Three.\n`);
  editor.view.dispatch(editor.state.tr.insertText(then));
  expect(read()).toBe(source);
});

test('the caret stays in its paragraph when others turn it into a list item', async () => {
  const { editor, read, show, type } = await open('One.\n\nTwo.\n');
  type('One.', ' ');
  show(() => '- One.\n- Two.\n');
  editor.view.dispatch(editor.state.tr.insertText('Half.'));
  expect(read()).toBe('- One. Half.\n- Two.\n');
});

test('the caret stays in its list item when others rewrite it, even if another has the same text', async () => {
  const { editor, read, show, type } = await open('- open\n- open\n');
  type('open', '');
  show(() => '- open\n- done\n');
  editor.view.dispatch(editor.state.tr.insertText('!'));
  expect(read()).toBe('- open\n- done!\n');
});

test('a line that the user has begun or emptied stays where it is when another version comes in', async () => {
  const { editor, read, show, type } = await open('One.\n\nTwo.\n\nThree.\n');
  type('One.', '');
  editor.commands.splitBlock();
  show((current) => current.replace('Three', 'Tree').replace('One', 'Uno'));
  editor.view.dispatch(editor.state.tr.insertText('New.'));
  expect(read()).toBe('Uno.\n\nNew.\n\nTwo.\n\nTree.\n');

  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  const { from } = editor.state.selection;
  editor.view.dispatch(editor.state.tr.delete(from - 'New.'.length, from));
  show((current) => current.replace('Tree', 'Three'));
  editor.commands.undo();
  expect(read()).toBe('Uno.\n\nNew.\n\nTwo.\n\nThree.\n');
});

test.each([
  ['below a block', 'One.', 0],
  ['above a block', 'Three.', -'Three.'.length],
])('undoing a line that was just begun %s keeps what others have written below it', async (_, word, by) => {
  const { editor, read, show, type } = await open('One.\n\nThree.\n');
  type(word, '');
  editor.commands.setTextSelection(editor.state.selection.from + by);
  editor.commands.splitBlock();
  show((current) => current.replace('One.\n', 'One.\n\nTwo.\n'));
  editor.commands.undo();
  expect(read()).toBe('One.\n\nTwo.\n\nThree.\n');
});

test('undoing a new paragraph keeps the one that others have added in the same place', async () => {
  const { editor, read, show, type } = await open('One.\n');
  type('One.', '');
  editor.commands.splitBlock();
  editor.view.dispatch(editor.state.tr.insertText('New.'));
  show((mine) => mergeDocuments({ base: 'One.\n', mine, theirs: 'One.\n\nTwo.\n' }).source);
  expect(read()).toBe('One.\n\nNew.\n\nTwo.\n');
  editor.commands.undo();
  expect(read()).toBe('One.\n\nTwo.\n');
});

test('text doesn’t become a heading when an empty list item has just been started below it', async () => {
  const { editor, read, show, type } = await open('- One\n- Two\n');
  type('One', '');
  editor.commands.enter();
  editor.commands.sinkListItem('listItem');
  show((current) => `${current}\nThree.\n`);
  editor.view.dispatch(editor.state.tr.insertText('New'));
  expect(read()).toBe('- One\n  - New\n- Two\n\nThree.\n');
});

test('the redo shortcut never undoes', async () => {
  const { editor, read, type } = await open('One.\n');
  type('One', ' and two');
  const key = { key: 'z', keyCode: 90, ctrlKey: true, shiftKey: true };
  editor.view.dom.dispatchEvent(new KeyboardEvent('keydown', { ...key, bubbles: true, cancelable: true }));
  expect(read()).toBe('One and two.\n');
});

const ANSWER =
  '## Costs\n\n| a | b |\n| --- | --- |\n| 1 | [two](https://a.example) |\n\n```ts\nlet a;\n```\n\n- c\n- d';

test.each([
  ['a Bot’s answer, which is markdown', 'Here:\n', ANSWER, `Here:\n\n${ANSWER}\n`],
  ['an address', 'Here:\n', 'Ann\nHigh Street', 'Here:\n\nAnn\n\nHigh Street\n'],
  [
    'a letter with answers',
    'Here:\n',
    '> When?\n> And who?\nAt nine.\nTom.',
    'Here:\n\n&gt; When?\n\n&gt; And who?\n\nAt nine.\n\nTom.\n',
  ],
  ['a script', 'Here:\n', '#!/bin/sh\n# Backup\n\ntar c .', 'Here:\n\n#!/bin/sh\n\n# Backup\n\ntar c .\n'],
  ['lines of code into code', '```\nHere:\n```\n', '# a\n- b', '```\nHere:\n# a\n- b\n```\n'],
])('pasted as plain text, %s keeps its meaning', async (_, source, text, result) => {
  const { editor, read, type } = await open(source);
  type('Here:', '');
  editor.commands.enter();
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  // As a message's copy button does.
  clipboardData.setData('text/html', '<p data-tamb-drawn-markdown="">Drawn</p>');
  editor.view.pasteHTML('<p>Drawn</p>', new ClipboardEvent('paste', { clipboardData }));
  expect(read()).toBe(result);
});

test('pictures stored on this computer are left out of text pasted from a word processor', async () => {
  const { editor, read, type } = await open('Here:\n');
  type('Here:', ' ');
  const picture = (from: string) => `<img src="${from}/moth.png">`;
  editor.view.pasteHTML(`<p>a ${picture('file:///home/ada')}moth ${picture('https://a.example')}</p>`);
  expect(read()).toBe('Here: a moth ![](https://a.example/moth.png)\n');
});

test('addresses are stored as they were typed, and code keeps its backslashes', async () => {
  const { read, type } = await open('Ask C:\\\\`a\\_b`.\n');
  type('Ask', ' ada_b@example.com, https://a.example/~ada?b=1&c=2, https://例え.jp/_b_/, or');
  // The last address is read as text, and escaped.
  expect(read()).toBe(
    'Ask ada_b@example.com, https://a.example/~ada?b=1&c=2, https://例え.jp/\\_b\\_/, or C:\\\\`a\\_b`.\n',
  );
});

test('a pasted table without a header is saved without an empty row above it', async () => {
  const { editor, read, type } = await open('Here:\n');
  type('Here:', '');
  editor.commands.enter();
  editor.view.pasteHTML('<table><tr><td>Item</td><td>Price</td></tr><tr><td>Tea</td><td>2</td></tr></table>');
  expect(read()).toContain('Here:\n\n| Item | Price |\n| --- | --- |\n| Tea | 2 |\n');
});

test.each([
  [
    'a drawn table',
    'text/html',
    '<table><tr><td>Tea</td><td>2</td></tr></table>',
    '| Tea | 2 |\n| --- | --- |',
  ],
  [
    'cells of a document',
    'text/html',
    '<table data-pm-slice="1 1 []"><tr><td>Tea</td><td>2</td></tr></table>',
    '| Tea | 2 |\n| --- | --- |',
  ],
  [
    'a title and a table of a document',
    'text/html',
    '<h2 data-pm-slice="1 4 []">Cost</h2><table><tr><td>Tea</td><td>2</td></tr></table>',
    '## Cost\n\n| Tea | 2 |\n| --- | --- |',
  ],
  // Signs that mark nothing stay.
  [
    'a table in markdown',
    'text/plain',
    '| \\_Tea\\_ | 2 |\n| --- | --- |',
    '| \\_Tea\\_ | 2 |\n| --- | --- |',
  ],
  ['a rule', 'text/html', '<p>Tea</p><hr>', 'Tea\n\n---'],
])('after pasting %s, typing goes on below it, above the next heading', async (_, kind, pasted, written) => {
  const { editor, read, type } = await open('Here:\n\n## Below\n');
  type('Here:', '');
  editor.commands.enter();
  const clipboardData = new DataTransfer();
  clipboardData.setData(kind, pasted);
  const event = new ClipboardEvent('paste', { clipboardData });
  if (kind === 'text/html') editor.view.pasteHTML(pasted, event);
  else editor.view.pasteText(pasted, event);
  expect(read()).toBe(`Here:\n\n${written}\n\n## Below\n`);
  editor.view.dispatch(editor.state.tr.insertText('Next'));
  expect(read()).toBe(`Here:\n\n${written}\n\nNext\n\n## Below\n`);
});

test('words that were copied out of a cell are pasted as words', async () => {
  const { editor, read, type } = await open('Here:\n');
  type('Here:', ' ');
  const context = '["table",null,"tableRow",null,"tableCell",null]';
  const copied = `<p data-pm-slice='1 1 ${context}'>tea</p>`;
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/html', copied);
  editor.view.pasteHTML(copied, new ClipboardEvent('paste', { clipboardData }));
  expect(read()).toBe('Here: tea\n');
});

test('signs between blanks stay when a line is pasted', async () => {
  const { editor, read, type } = await open('Here:\n');
  type('Here:', ' ');
  editor.view.pasteText('2 * 3 * 4 is *more* than a ~~ b ~~ c');
  expect(read()).toBe('Here: 2 \\* 3 \\* 4 is *more* than a \\~\\~ b \\~\\~ c\n');
});

test('copied text has a line for each list item and table row', async () => {
  const { editor } = await open('One\ntwo\n\n- a\n- b\n  - c\n\n| Item | Price |\n|---|---|\n| Tea | 2 |\n');
  editor.commands.selectAll();
  const { text } = editor.view.serializeForClipboard(editor.state.selection.content());
  expect(text).toBe('One two\n\na\nb\nc\n\nItem\tPrice\nTea\t2');
});

test('text, a table and a chart copied with “Select all” stay intact when pasted into a line', async () => {
  const source = 'new.\n\n| Item | Price |\n| --- | --: |\n| Tea | 2 |\n\n```bars wide\nTea | 2\n```';
  const from = (await open(`${source}\n`)).editor;
  from.commands.selectAll();
  const { dom } = from.view.serializeForClipboard(from.state.selection.content());
  const { editor, read, type } = await open('This is good.\n');
  type('This is ', '');
  editor.view.pasteHTML(dom.innerHTML);
  expect(read()).toBe(`This is ${source}\n\ngood.\n`);
});

test('a table row added by others appears once, even if they also changed other rows', async () => {
  const { element, read, show } = await open('| a | b |\n|---|---|\n| Board | 412 |\n| Stall | 260 |\n');
  const next = '| a | b |\n|---|---|\n| Board | 420 |\n| Frames | 186 |\n| Stall | 265 |\n';
  show(() => next);
  const rows = [...element.querySelectorAll('tr')];
  const cellsOf = (row: Element) => Array.from(row.children, ({ textContent }) => textContent);
  expect(rows.map(cellsOf)).toEqual([
    ['a', 'b'],
    ['Board', '420'],
    ['Frames', '186'],
    ['Stall', '265'],
  ]);
  expect(read()).toBe(next);
});

test('a long text translated by somebody else is merged without blocking the page', async () => {
  const textOf = (language: string) =>
    Array.from({ length: 300 }, (_, line) =>
      Array.from({ length: 100 }, (_, word) => `${language}${(line * word) % 3001}`).join(' '),
    ).join('\n\n');
  const { read, show } = await open(textOf('de'));
  show(() => textOf('en'));
  expect(read()).toBe(textOf('en'));
});

test('each line keeps its line ending', async () => {
  const source = '---\r\nlang: en\r\n---\r\nOne two.\r\n\r\nThree\nfour.\r\n\r\n- a\r- b\r\n';
  const { read, show, type } = await open(source);
  expect(read()).toBe(source);
  type('Three', ',');
  expect(read()).toBe(source.replace('Three', 'Three,'));
  show((current) => current.replace('- a', '- new\r\n- a'));
  expect(read()).toBe(source.replace('Three', 'Three,').replace('- a', '- new\r\n- a'));
});

test.each([
  ['a paragraph', 'One two.\n\nThree.\n', 'Uno two. And more\n\nThree.\n'],
  ['an item of a list', '- One two.\n- Three.\n', '- Uno two. And more\n- Three.\n'],
])('typing goes on behind a new space when others change %s', async (_, source, result) => {
  const { editor, read, show, type } = await open(source);
  type('two.', ' And ');
  show((current) => current.replace('One', 'Uno'));
  editor.view.dispatch(editor.state.tr.insertText('more'));
  expect(read()).toBe(result);
});

function typeByKeys({ view }: Editor, text: string): void {
  for (const letter of text) {
    const { from, to } = view.state.selection;
    const insert = () => view.state.tr.insertText(letter, from, to);
    if (!view.someProp('handleTextInput', (handle) => handle(view, from, to, letter, insert)))
      view.dispatch(insert());
  }
}

test.each(['- milk', '1. milk', '# milk'])(
  '“%s” typed into a table cell stays plain text and leaves the rest of the table unchanged',
  async (text) => {
    const { editor, read, type } = await open('| a      | b |\n|--------|---|\n| Board  | ¤ |\n');
    type('¤', '');
    const { from } = editor.state.selection;
    editor.commands.deleteRange({ from: from - 1, to: from });
    typeByKeys(editor, text);
    expect(read()).toBe(`| a      | b |\n|--------|---|\n| Board  | ${text} |\n`);
  },
);

test.each([
  ['See [the plan](plan.md)', ', then', ['the plan']],
  ['See [the plan](plan.md)', 's now', ['the plans']],
  ['Run', ' deploy.sh and ends.It ', []],
  ['Ask', ' tom@example.org or www.example.org ', ['tom@example.org', 'www.example.org']],
])('after “%s”, typing “%s” links only what is meant as a link', async (source, text, links) => {
  const { editor, element } = await open(source);
  editor.commands.setTextSelection(editor.state.doc.content.size - 1);
  typeByKeys(editor, text);
  expect([...element.querySelectorAll('a')].map((link) => link.textContent.trim())).toEqual(links);
});

test.each([
  ['Ask <ada@shop.com> now', 'ada', 'bob', 'bob@shop.com'],
  ['Ask <da@shop.com> now', 'da', 'ada', 'Ask [ada@shop.com](mailto:ada@shop.com) now'],
  ['Ask <ada@shop.com> now', 'ada', 'Tom or ada', 'Ask Tom or ada@shop.com now'],
  ['See [www.shop.com/1](https://www.shop.com/1) now', '/1', '/2', 'www.shop.com/2'],
  ['See [the plan](https://shop.com/1) now', 'plan', 'order', '[the order](https://shop.com/1)'],
  [
    'See [https://shop.com/1](https://shop.com/1) now',
    'https://shop.com/1',
    'it',
    '[it](https://shop.com/1)',
  ],
  ['Ask <ada@shop.com> now', 'shop.com', 'firm.de', 'Ask [ada@firm.de](mailto:ada@firm.de) now'],
  ['Ask (<da@shop.com>) now', 'da', 'ada', 'Ask ([ada@shop.com](mailto:ada@shop.com)) now'],
  ['Ask <ada@shop.com> now', 'ada', 'örn', '[örn@shop.com](mailto:örn@shop.com)'],
  ['Ask <ada@shop.com> now', 'ada', "o'neil", "[o'neil@shop.com](mailto:o'neil@shop.com)"],
])('in “%s”, correcting “%s” to “%s” corrects the address too', async (source, wrong, right, link) => {
  const { editor, read } = await open(source);
  const from = 1 + editor.state.doc.textContent.indexOf(wrong);
  editor.commands.setTextSelection({ from, to: from + wrong.length });
  typeByKeys(editor, right);
  expect(read()).toContain(link);
});

test('undoing a link’s new name restores it, and deleting its address removes the link', async () => {
  const source = 'See [www.a.com](https://count.test/1) or https://a.com/1 now\n';
  const { editor, read } = await open(source);
  editor.commands.setTextSelection({ from: 5, to: 14 });
  typeByKeys(editor, 'it');
  expect(read()).toContain('[it](https://count.test/1)');
  editor.commands.undo();
  expect(read()).toBe(source);
  let at = editor.state.doc.textContent.indexOf(' now') + 1;
  editor.commands.setTextSelection(at);
  // What the editor does when Backspace is pressed.
  for (; editor.state.doc.textBetween(at - 1, at) !== ' '; at--) {
    const { tr, doc } = editor.state;
    const marks = doc.resolve(at - 1).marksAcross(doc.resolve(at));
    editor.view.dispatch(tr.delete(at - 1, at).ensureMarks(marks ?? []));
  }
  typeByKeys(editor, 'Tom');
  expect(read()).toContain(' or Tom now');
});

test('an address that is pasted over another one takes its place', async () => {
  const { editor, read } = await open('See https://shop.com/1 now\n');
  editor.commands.setTextSelection({ from: 5, to: 23 });
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', 'https://other.com/2');
  editor.view.pasteText('https://other.com/2', new ClipboardEvent('paste', { clipboardData }));
  expect(read()).toBe('See [https://other.com/2](https://other.com/2) now\n');
});

test('blocks are marked according to their neighbours, and the one with the caret gets its own mark', async () => {
  const { element } = await open(
    '## Moths\n\n*In gold*\n\nText\n\n![](moth.png "Wet")\n\n![](other.png)\n\n> **Tom** Six.\n\n3. Unload\n',
  );
  const marks = [...element.querySelectorAll('.tamb-document > *')].map((block) =>
    block.getAttributeNames().filter((name) => name.startsWith('data-rte') || name === 'style'),
  );
  expect(marks).toEqual([
    ['data-rte-written'],
    ['data-rte-caption'],
    ['data-rte-before-block'],
    ['data-rte-figure', 'data-rte-before-block'],
    ['data-rte-figure', 'data-rte-before-block'],
    [],
    ['style'],
  ]);
  expect(element.querySelector('ol')?.getAttribute('style')).toContain('--rte-list-counter-start: 2');
  expect(element.querySelector('[data-rte-lead-gap]')?.textContent).toBe(' ');
  expect(element.querySelector('[data-rte-image] img')?.getAttribute('src')).toBe('https://a.example/moth');
  expect(element.querySelectorAll('[data-rte-image-blocked]')).toHaveLength(1);
});

test('clicking a link asks the page to open it, and script links do nothing', async () => {
  const { element, onLinkClick } = await open(
    '[web](https://a.example) [file](a/b.md) [script](javascript:alert) [there](#end) `see [c](src/c.ts)`\n\n# End\n',
  );
  const links = [...element.querySelectorAll('a')];
  expect(links.map((link) => link.getAttribute('href'))).toEqual([
    'https://a.example',
    'a/b.md',
    null,
    '#end',
  ]);
  for (const link of [...links, element.querySelector('.ui-inline-code-link-text')!]) {
    const click = new MouseEvent('click', { bubbles: true, cancelable: true });
    link.dispatchEvent(click);
    expect(click.defaultPrevented).toBe(link.textContent !== 'script');
  }
  expect(onLinkClick.mock.calls.map(([target]) => target)).toEqual([
    { kind: 'web', href: 'https://a.example' },
    { kind: 'file', path: 'a/b.md' },
    { kind: 'file', path: 'src/c.ts' },
  ]);
});

test('each link to a file has one icon, whatever changes around it', async () => {
  const { editor, element, show, type } = await open(
    '[a](x/a.md)\n\n[b](x/b.md) and [b](x/b.md)\n\n[b](x/b.md)\n',
  );
  type('and', ' so');
  show((current) => current.replace('[a](x/a.md)', 'New: [c](x/c.md)\n\n[b](x/b.md)'));
  editor.chain().setTextSelection({ from: 6, to: 7 }).unsetLink().run();
  const linked = [...element.querySelectorAll('.tamb-citation-icon')].map((icon) => icon.closest('a')?.title);
  expect(linked).toHaveLength(element.querySelectorAll('a').length);
  expect(linked).toHaveLength(4);
});

test('an icon theme draws the files that it knows, and the others have no icon', async () => {
  const { element } = await open('[a](x/a.md) [b](x/b.ts)\n', {
    fileIconVariant: 'seti',
    iconProvider: (href) => (href.endsWith('.ts') ? ['script-icon'] : []),
  });
  const icons = [...element.querySelectorAll('a')].map((link) =>
    link.querySelectorAll('.tamb-citation-icon'),
  );
  expect(icons.map(({ length }) => length)).toEqual([0, 1]);
});

test('a long file name breaks between its parts, never within an emoji', async () => {
  const { element } = await open('[🌳🌳 tree.plan.md](trees/plan.md)\n');
  const parts = element.querySelector('a')!.innerHTML.split(/<wbr[^>]*>/);
  expect(parts.map((part) => part.replace(/<[^>]*>/g, ''))).toEqual(['🌳🌳 tree.', 'plan.', 'md']);
});

test('searching wraps around, and its matches follow changes to the text', async () => {
  const { editor, type } = await open('The moth.\n\nOther **th**ings.\n');
  editor.commands.setRichTextSearchQuery('TH');
  const seen = () => `${searchOf(editor.state).currentIndex + 1} of ${searchOf(editor.state).matches.length}`;
  const steps = [seen()];
  editor.commands.selectPreviousRichTextSearchResult();
  steps.push(seen());
  editor.commands.selectNextRichTextSearchResult();
  type('ings', ' there');
  expect([...steps, seen()]).toEqual(['1 of 4', '4 of 4', '1 of 5']);
});
