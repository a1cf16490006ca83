import { Editor } from '@tiptap/core';
import { Image } from '@tiptap/extension-image';
import { StarterKit } from '@tiptap/starter-kit';
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { applyLink, createDocumentToolbar, movedLink } from './documentToolbar.ts';
import { findLinkAtSelection, formattingActions } from './formattingActions.ts';
import { LinkEditorField } from './LinkEditorField.tsx';
import { canonicalKeybinding, normalizeToolbarAction, runToolbarAction } from './toolbarAction.ts';

const editorWith = (content: string) => new Editor({ extensions: [StarterKit], content });
const selectedText = ({ state: { doc, selection } }: Editor) => doc.textBetween(selection.from, selection.to);

test.each([
  ['Mod-Shift-b', 'Shift-Ctrl-b'],
  ['Ctrl-Space', 'Ctrl- '],
  ['a-cmd--', 'Meta-Alt--'],
])('the shortcut %s is normalized to %j', (input, canonical) =>
  expect(canonicalKeybinding(input)).toBe(canonical),
);

test('an unknown modifier is refused', () =>
  expect(() => canonicalKeybinding('Hyper-x')).toThrow('Unrecognized modifier name: Hyper'));

test('formatting text keeps it selected, while other actions collapse the selection', () => {
  const editor = editorWith('<p>The moth goes on the wall</p>');
  editor.commands.setTextSelection({ from: 5, to: 9 });
  const [bold] = formattingActions({ say: (id) => String(id), isMac: false, openLinkEditor: null });
  expect(runToolbarAction(bold!, editor, 'button')).toBe(true);
  expect([editor.isActive('bold'), selectedText(editor)]).toEqual([true, 'moth']);
  const insert = normalizeToolbarAction({
    key: 'insert',
    label: 'Insert',
    execute: (one) => one.commands.insertContentAt(1, 'x'),
  });
  runToolbarAction(insert, editor, 'button');
  expect(editor.state.selection).toMatchObject({ empty: true, from: 9 });
  editor.destroy();
});

test('the page’s own actions are offered after the formatting, and alone where nothing can be changed', () => {
  const quote = { key: 'quote', label: 'Quote', keybinding: 'Mod-q', execute: vi.fn(() => true) };
  const toolbar = createDocumentToolbar({ say: (id) => String(id), isMac: false, actions: [quote] });
  const editor = new Editor({ extensions: [StarterKit, toolbar.extension], content: '<p>The moth</p>' });
  const keys = () => toolbar.actionsFor(editor).map(({ key }) => key);
  expect(keys().slice(-2)).toEqual(['format-link', 'quote']);
  editor.setEditable(false);
  expect(keys()).toEqual(['quote']);
  editor.commands.setTextSelection({ from: 1, to: 4 });
  const isLeftToThePage = (key: string) =>
    editor.view.dom.dispatchEvent(
      new KeyboardEvent('keydown', { key, ctrlKey: true, bubbles: true, cancelable: true }),
    );
  expect(['b', 'q', 'k'].map(isLeftToThePage)).toEqual([false, false, true]);
  expect([quote.execute.mock.calls.length, editor.getHTML()]).toEqual([1, '<p>The moth</p>']);
  editor.destroy();
});

test('a link that is being added stays on its text when text before it changes', () => {
  const editor = editorWith('<p>See the site</p>');
  const moves: unknown[] = [];
  editor.on('transaction', ({ transaction }) =>
    moves.push(movedLink({ from: 5, to: 13, href: '' }, transaction)),
  );
  editor.commands.insertContentAt(1, 'Do ');
  editor.commands.clearContent();
  expect(moves).toEqual([{ from: 8, to: 16, href: '' }, null]);
  editor.destroy();
});

test('a link can be found, changed and removed from inside it, and never becomes a script link', () => {
  const editor = editorWith('<p>See <a href="https://a.example">the whole site</a> now</p>');
  editor.commands.setTextSelection({ from: 9, to: 12 });
  const link = findLinkAtSelection(editor)!;
  expect(link).toEqual({ from: 5, to: 19, href: 'https://a.example' });
  applyLink(editor, link, ' b.example:80/c ');
  expect(editor.getHTML()).toContain('href="https://b.example:80/c"');
  // Typing next must not replace the link.
  expect(editor.state.selection).toMatchObject({ empty: true, from: 19 });
  expect(applyLink(editor, link, 'javascript:alert(1)')).toBe(false);
  expect(editor.getHTML()).toContain('href="https://b.example:80/c"');
  applyLink(editor, link, '');
  expect(editor.getHTML()).not.toContain('href');
  editor.destroy();
});

test('the link field closes when it loses the focus, but not when another window gets it', async () => {
  const onCancel = vi.fn();
  const page = await mount(<LinkEditorField initialHref="" onSubmit={() => true} onCancel={onCancel} />);
  const field = page.container.querySelector('input')!;
  // The field that loses the keyboard to another window is still the active element.
  await act(async () => field.dispatchEvent(new FocusEvent('focusout', { bubbles: true })));
  expect(onCancel).not.toHaveBeenCalled();
  await act(async () => field.blur());
  expect(onCancel).toHaveBeenCalledExactlyOnceWith(false);
});

test.each([
  ['plan.md', 'plan.md', 'plan.md'],
  ['plan.md', 'notes/plan.md', 'notes/plan.md'],
  ['', 'fair.example/map', 'https://fair.example/map'],
])('a link to “%s” that is changed to “%s” leads to %s', (before, typed, href) => {
  const editor = editorWith(`<p><a href="${before}">the plan</a></p>`);
  expect(applyLink(editor, { from: 1, to: 9, href: before }, typed)).toBe(true);
  expect(editor.getHTML()).toContain(`href="${href}"`);
  editor.destroy();
});

test.each([
  ['ada@shop.com', 'mailto:ada@shop.com', 'bob@shop.com', 'mailto:bob@shop.com', 'bob@shop.com'],
  ['www.a.example', 'http://www.a.example', 'b.example/c', 'https://b.example/c', 'https://b.example/c'],
  ['Ada', 'mailto:ada@shop.com', 'bob@shop.com', 'mailto:bob@shop.com', 'Ada'],
])(
  'the link “%s” to %s, changed to “%s”, doesn’t show the old address',
  (words, before, typed, href, shown) => {
    const editor = editorWith(`<p>Ask <b><a href="${before}">${words}</a></b> now</p>`);
    editor.commands.setTextSelection(6);
    expect(applyLink(editor, findLinkAtSelection(editor)!, typed)).toBe(true);
    const link = editor.view.dom.querySelector('a')!;
    expect([link.getAttribute('href'), link.textContent]).toEqual([href, shown]);
    expect(editor.getText()).toBe(`Ask ${shown} now`);
    editor.destroy();
  },
);

test.each([
  ['a link that is left as it is', 'www.a.example', 'https://www.a.example'],
  ['a link with a picture in it', 'www.a.example<img src="a.png">', 'https://b.example'],
])('%s keeps its words', (_, words, typed) => {
  const link = (href: string) => `<a target="_blank" rel="noopener noreferrer nofollow" href="${href}">`;
  const content = `<p>${link('https://www.a.example')}${words}</a></p>`;
  const editor = new Editor({ extensions: [StarterKit, Image.configure({ inline: true })], content });
  editor.commands.setTextSelection(3);
  expect(applyLink(editor, findLinkAtSelection(editor)!, typed)).toBe(true);
  expect(editor.getHTML()).toBe(`<p>${link(typed)}${words}</a></p>`);
  editor.destroy();
});
