import type { Editor } from '@tiptap/core';
import { TextSelection } from '@tiptap/pm/state';
import { afterEach, expect, test, vi } from 'vitest';
import type { PromptContent } from '../../../client/rich-text/promptDocument.ts';
import { blankRow } from '../../../client/roster/agentRow.ts';
import type { MenuSkill, ToolListItem } from '../menus/menuOptions.ts';
import type { PromptEditorOptions } from './editorOptions.ts';
import { createPromptEditor } from './promptEditor.ts';

const skills = Array.from(
  { length: 20 },
  (_, n): MenuSkill => ({ id: `s${n}`, name: `s${n}`, displayLabel: `S${n}`, description: '' }),
);
const skillSources = { getSkills: () => skills, resolveSkillIcon: () => undefined };
const cleanups: (() => void)[] = [];
afterEach(() => cleanups.splice(0).forEach((cleanup) => cleanup()));

function openEditor(
  initial: PromptContent = { prompt: '' },
  mention: Partial<PromptEditorOptions['mention']> = {},
) {
  const element: HTMLElement & { editor?: Editor } = document.body.appendChild(document.createElement('div'));
  const told = { content: initial, sent: [] as string[] };
  const agents = ['Otis', 'Old Tom'].map((name) => ({ ...blankRow(name), name }));
  const options: PromptEditorOptions = {
    surface: 'prompt',
    label: 'Prompt',
    slotKey: 'a',
    replacesEmoticons: true,
    getInitialContent: () => initial,
    onChange: (content) => (told.content = content),
    onSubmit: () => told.sent.push(told.content.prompt),
    onHandle() {},
    emoji: { getRecentIds: () => [], onChosen() {} },
    skill: { ...skillSources, getActions: () => [{ id: 'new', label: 'New chat', run() {} }] },
    mention: {
      ...skillSources,
      getRoster: () => ({ agents, people: [], canMentionEveryone: true }),
      getMcpSection: () => [],
      getRecents: () => [],
      onChosen() {},
      ...mention,
    },
  };
  const made = createPromptEditor(element, () => options);
  made.seed();
  cleanups.push(made.destroy, () => element.remove());
  const { view } = element.editor!;

  const press = (key: string, init?: KeyboardEventInit) =>
    view.someProp('handleKeyDown', (handle) => handle(view, new KeyboardEvent('keydown', { key, ...init })));
  /** "⌫", "⎋", "⏎" and "↵" (with Shift) are their keys. */
  const type = (keys: string) => {
    for (const key of keys) {
      if (key === '↵') press('Enter', { shiftKey: true });
      else if (press({ '⌫': 'Backspace', '⎋': 'Escape', '⏎': 'Enter' }[key] ?? key) || key === '⎋') continue;
      else {
        const { from, to } = view.state.selection;
        const insert = () => view.state.tr.insertText(key, from, to);
        if (key === '⌫') view.dispatch(view.state.tr.delete(from - 1, to));
        else if (!view.someProp('handleTextInput', (handle) => handle(view, from, to, key, insert)))
          view.dispatch(insert());
      }
    }
  };
  const paste = (entries: Record<string, string>) => {
    const clipboardData = new DataTransfer();
    for (const [type, value] of Object.entries(entries))
      if (type.startsWith('image/')) clipboardData.items.add(new File([value], 'image', { type }));
      else clipboardData.setData(type, value);
    made.handle.paste(new ClipboardEvent('paste', { clipboardData }));
  };
  const rows = () => made.menus.flatMap((menu) => menu.shown.get()?.rows ?? []).map(({ label }) => label);
  return { ...made, view, told, type, paste, press, rows };
}

test.each([
  ['@', ['Everyone', 'Otis', 'Old Tom']],
  ['@all', ['Everyone']],
  ['@old t', ['Old Tom']],
  ['@ot', ['Otis', 'Old Tom']],
  ['ada@o', []],
  ['@⎋ot', []],
  ['@⎋⌫@oti', ['Otis']],
  ['@otis x', []],
  ['@old x⌫', ['Old Tom']],
  ['/new', ['New chat']],
])('after %j the menu offers %j', (keys, labels) => {
  const { type, rows } = openEditor();
  type(keys);
  expect(rows()).toEqual(labels);
});

test('routines join the open menu, and Enter chooses the row that was marked', async () => {
  const read = Promise.withResolvers<void>();
  const routine: MenuSkill = {
    ...{ id: 'r', name: 'Oti', displayLabel: 'Oti', description: '' },
    trigger: { scheduleDescription: 'Daily' },
  };
  const known: MenuSkill[] = [];
  const { type, rows, told } = openEditor(undefined, {
    getSkills: () => known,
    loadRoutines: () => (known.length > 0 ? null : read.promise),
    getRecents: () => [{ kind: 'automations', id: 'r' }],
  });
  type('@oti');
  expect(rows()).toEqual(['Otis']);
  known.push(routine);
  read.resolve();
  await vi.waitFor(() => expect(rows()).toEqual(['Oti', 'Otis']));
  type('⏎');
  expect(told.content.prompt).toBe('@Otis ');
});

test('connectors join the open menu once they are read', async () => {
  const read = Promise.withResolvers<void>();
  const known: ToolListItem[] = [{ kind: 'state', label: 'Loading' }];
  const { type, rows } = openEditor(undefined, {
    getMcpSection: () => known,
    loadTools: () => read.promise,
  });
  type('@o');
  expect(rows()).toEqual(['Otis', 'Old Tom']);
  known[0] = { kind: 'reference', referenceId: 'o', name: 'Orders', status: 'connected', keywords: [] };
  read.resolve();
  await vi.waitFor(() => expect(rows()).toContain('Orders'));
});

test('actions stay in the menu even if it can’t hold all skills', () => {
  const { type, rows } = openEditor();
  type('/');
  expect(rows().slice(-2)).toEqual(['S10', 'New chat']);
});

// The first case is the one that has to wait for the emoji data.
test.each([
  [':tada::smile:⏎', '🎉😄'],
  ['at 10:100: or `:tada:` or :nothing::tada:⏎', 'at 10:100: or `:tada:` or :nothing::tada:'],
  ['hi :) f(:) :D⏎', 'hi 🙂 f(:) 😄'],
  ['+ eggs, <3 kg⏎', '+ eggs, <3 kg'],
  ['@oti⏎hi⏎', '@Otis hi'],
  ['@nobody⏎', '@nobody'],
  ['3. one↵two↵↵**end**⏎', '3. one\n4. two\n**end**'],
])('%j sends %j', async (keys, prompt) => {
  const { type, told } = openEditor();
  type(keys);
  await vi.waitFor(() => expect(told.sent).toEqual([prompt]));
});

test.each([
  [{ 'text/plain': 'a\r\n\r\n  b' }, '>a\n\n  b'],
  [{ 'text/plain': 'a\n\n  b', 'text/html': '<div>a</div><div>  b</div>' }, '>a\n\n  b'],
  [{ 'text/plain': 'x\ny', 'text/markdown': '# Plan\n\n2. **x**\n5. 4*5*6' }, '>Plan\n2. x\n5. 4*5*6'],
  [{ 'text/plain': '…', 'text/html': '£5<sup>1</sup>, the 1<sup>st</sup>' }, '>£5¹, the 1st'],
  [
    { 'text/plain': '…', 'text/html': '4%<sup><a href="https://a.test">2</a></sup>' },
    '>4%[²](https://a.test)',
  ],
  [{ 'text/plain': 'p\nx', 'text/html': '<p>p</p><ul><li>x</li></ul>' }, '>p\n- x'],
  // As a word processor writes lists.
  [
    {
      'text/plain': '…',
      'text/html': `
        <p class=MsoNormal>Bring</p>
        <p class=MsoListParagraphCxSpFirst style='mso-list:l0 level1 lfo1'><!--[if !supportLists]--><span style='font-family:Symbol'><span style='mso-list:Ignore'>·<span>&nbsp; </span></span></span><!--[endif]-->Lamps</p>
        <p class=MsoListParagraphCxSpMiddle style='text-indent:-18pt;mso-list:l0 level2 lfo1'><![if !supportLists]><span>o&nbsp; </span><![endif]>red</p>
        <p class=MsoListParagraphCxSpLast style='mso-list:l0 level1 lfo1'><span style='mso-list:Ignore'>·&nbsp; </span>Nets</p>
        <p class=MsoNormal>Then</p>
        <p class=MsoListParagraph style='mso-list:l1 level1 lfo2'><span style='mso-list:Ignore'>3.&nbsp; </span>Wait</p>
        <p class=MsoListParagraph style='mso-list:l2 level2 lfo3'><span style='mso-list:Ignore'>4.2<span>&nbsp;&nbsp; </span></span>Pay</p>`,
    },
    '>Bring\n- Lamps\n  - red\n- Nets\nThen\n3. Wait\n4.2 Pay',
  ],
  // As mail programs and word processors write empty lines.
  [
    {
      'text/plain': '…',
      'text/html':
        '<div>a</div><div><br></div><div>b</div><div><span><br></span></div><p>c</p><br><br><p>d</p><br><ul><li>x</li></ul>',
    },
    '>a\n\nb\n\nc\n\n\nd\n\n- x',
  ],
  [
    { 'text/plain': '…', 'text/html': 'See <a href="https://a.test/terms">https://a.test/te…</a>' },
    '>See https://a.test/terms',
  ],
  // A newsletter hides a tracking link behind the address that it shows.
  [
    { 'text/plain': '…', 'text/html': '<a href="https://count.test/1">https://a.test/</a>' },
    '>https://a.test/',
  ],
  // A message, as its button copies it.
  [{ 'text/plain': '**a** b', 'text/html': '<p data-tamb-drawn-markdown=""><b>a</b> b</p>' }, '>**a** b'],
  // As office programs copy cells.
  [{ 'text/plain': 'a\tb', 'text/html': '<table><tr><td>a<td>b</table>', 'image/png': '…' }, '>a\tb'],
  [{ 'text/plain': 'Tidy', 'text/html': '<span data-type="skill-reference">Tidy</span>' }, '>Tidy'],
  [
    {
      'text/plain': 'Prices\nItem\tQty\n…',
      'text/html':
        '<p>Prices</p><table><tr><th>Item</th> <th>Qty</th></tr>\n<tr><td><p><a href="https://a.test">Flask</a></p></td><td>\n 2 </td></tr></table><p>End</p>',
    },
    '>Prices\nItem\tQty\n[Flask](https://a.test)\t2\nEnd',
  ],
])('pasting %j gives %j', (entries, prompt) => {
  const { paste, told } = openEditor({ prompt: '>' });
  paste(entries);
  expect(told.content.prompt).toBe(prompt);
});

test.each([
  ['ada@shop.com', 'ada', 'bob', 'To bob@shop.com now', 'mailto:bob@shop.com'],
  ['https://shop.com/12', '12', '7', 'To https://shop.com/7 now', 'https://shop.com/7'],
  ['ada@shop.com', 'ada@shop.com', 'Tom', 'To Tom now', undefined],
  ['https://shop.com/1', '1', '1)', 'To https://shop.com/1) now', 'https://shop.com/1'],
  // A blank by mistake.
  ['https://shop.com/1', '.', '. ⌫', 'To https://shop.com/1 now', 'https://shop.com/1'],
  ['ada@shop.com', 'com', 'de or Tom', 'To ada@shop.de or Tom now', 'mailto:ada@shop.de'],
])(
  'when %j is typed and its %j becomes %j, the link fits the text that is shown',
  (address, wrong, right, ...sent) => {
    const { type, view, told } = openEditor();
    type(`To ${address} now`);
    expect(told.content.richText).toContain('"href"');
    const from = 1 + view.state.doc.textContent.indexOf(wrong);
    view.dispatch(
      view.state.tr.setSelection(TextSelection.create(view.state.doc, from, from + wrong.length)),
    );
    type(right);
    expect([told.content.prompt, /"href":"(.*?)"/.exec(told.content.richText!)?.[1]]).toEqual(sent);
  },
);

test('focusing the field again leaves the caret alone, and a press beside the text moves it to the end', () => {
  const { handle, view, told, type } = openEditor({ prompt: 'one two' });
  handle.focus();
  view.dispatch(view.state.tr.setSelection(TextSelection.create(view.state.doc, 4)));
  handle.focus();
  type('!');
  handle.focusEnd();
  type('?');
  expect(told.content.prompt).toBe('one! two?');
});

test('an unusable document falls back to its prompt without opening a menu, and a late clearing keeps new words', () => {
  const { handle, told, type, rows } = openEditor();
  handle.restore({ prompt: 'Hi @O', richText: '{"type":"doc","content":[{"type":"video"}]}' });
  expect(rows()).toEqual([]);
  type('!');
  handle.clearConsumed({ prompt: 'Hi @O' });
  expect(told.content.prompt).toBe('Hi @O!');
});

test('a sent prompt leaves the field, also when its plain text was written by an earlier version', () => {
  const { handle, told } = openEditor();
  const marks = [{ type: 'link', attrs: { href: 'https://a.test/terms' } }];
  const content = [{ type: 'paragraph', content: [{ type: 'text', text: 'the contract', marks }] }];
  const stored = { prompt: 'the contract', richText: JSON.stringify({ type: 'doc', content }) };
  handle.restore(stored);
  handle.clearConsumed(stored);
  expect(told.content.prompt).toBe('');
  handle.restore(stored);
  handle.insertText('!');
  handle.clearConsumed(stored);
  expect(told.content.prompt).toContain('!');
});
