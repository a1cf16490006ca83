import { expect, onTestFinished, test } from 'vitest';
import { remapTextOffset } from './remapTextOffset.ts';
import { SelectionKeeper, selectedRowSpan } from './selectionKeeper.ts';

test.each([
  ['one two', 'one two three', 7, 'after', 7],
  ['one two', 'no, one two', 4, 'after', 8],
  ['one two', 'one, two', 3, 'before', 3],
  ['one two', 'one, two', 3, 'after', null],
  ['a **b** c', 'a XY c', 7, 'after', 4],
  ['a **b** c', 'a XY c', 4, 'after', null],
] as const)(
  '%j becomes %j: offset %i (%s) goes to %s',
  (oldText, newText, offset, insertionAffinity, expected) => {
    expect(remapTextOffset({ oldText, newText, offset, insertionAffinity })).toBe(expected);
  },
);

function selectSecondWord() {
  const root = document.body.appendChild(document.createElement('div'));
  root.innerHTML = '<p data-row-key="a">one two three</p><p data-row-key="b">four</p>';
  const keeper = new SelectionKeeper();
  keeper.attachRoot(root);
  onTestFinished(keeper.subscribe(() => {}));
  onTestFinished(() => root.remove());
  const [row, other] = [root.firstElementChild!, root.lastElementChild!];
  const selection = document.getSelection()!;
  selection.setBaseAndExtent(row.firstChild!, 4, row.firstChild!, 7);
  document.dispatchEvent(new Event('selectionchange'));
  /** A browser reports what a commit did to the selection only in a later task. */
  const commit = (change: () => void) => {
    const hide = (event: Event) => event.stopImmediatePropagation();
    document.addEventListener('selectionchange', hide, true);
    change();
    document.removeEventListener('selectionchange', hide, true);
    keeper.restoreSelectionAfterCommit();
  };
  return { row, other, selection, commit };
}

test('a selection that a redrawn row has lost comes back on the same word', () => {
  const { row, selection, commit } = selectSecondWord();
  commit(() => {
    row.innerHTML = 'zero <b>one two</b> three';
    selection.collapse(row, 0);
  });
  expect(selection.toString()).toBe('two');
});

test('a selection that ends in the newest words stays on them when the next words arrive', () => {
  const { row, selection, commit } = selectSecondWord();
  row.innerHTML = 'one two <span>three four</span>';
  const [settled, fresh] = [row.firstChild as Text, row.lastChild!.firstChild as Text];
  selection.setBaseAndExtent(settled, 4, fresh, 5);
  document.dispatchEvent(new Event('selectionchange'));
  commit(() => {
    settled.data = 'one two three ';
    fresh.data = 'four five six';
    // As the browser does when a text is replaced.
    selection.setBaseAndExtent(settled, 0, fresh, 0);
  });
  expect(selection.toString()).toBe('two three');
});

test('a selection that the user has made meanwhile stays', () => {
  const { row, other, selection, commit } = selectSecondWord();
  commit(() => {
    row.innerHTML = '<b>one two</b> three';
    selection.selectAllChildren(other);
  });
  expect(selection.toString()).toBe('four');
});

test('a selection spans the same rows in either direction', () => {
  const models = ['a', 'b', 'c', 'd'].map((rowId) => ({ rowId }));
  expect(selectedRowSpan({ anchorRowKey: 'c', focusRowKey: 'a' }, models)).toEqual(['a', 'b', 'c']);
  expect(selectedRowSpan({ anchorRowKey: 'c', focusRowKey: null }, models)).toEqual(['c']);
});
