import { act } from 'react';
import { createPortal } from 'react-dom';
import { expect, onTestFinished, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createOverlayStackEntry } from './openStack.ts';
import { shellCovers } from './shellCovers.ts';
import { useShellRegion } from './shellRegion.ts';

const Region = ({ name }: { name: string }) => (
  <section {...useShellRegion(name)}>
    <input aria-label={name} defaultValue="Text" />
    {createPortal(<input aria-label={`${name} dialog`} />, document.body)}
  </section>
);

const field = (name: string) => document.querySelector<HTMLInputElement>(`[aria-label="${name}"]`)!;
const focused = () => document.activeElement?.getAttribute('aria-label');

async function cover(...regions: string[]) {
  let uncover = () => {};
  await act(async () => {
    uncover = shellCovers.cover({ surface: 'test', regions: new Set(regions) });
  });
  const takeAway = () => act(async () => uncover());
  onTestFinished(takeAway);
  return takeAway;
}

test('scripts can’t focus anything in a covered region, except in dialogs it has opened', async () => {
  const { focus } = HTMLElement.prototype;
  await mount([
    <Region key="1" name="sidebar" />,
    <Region key="2" name="info-pane" />,
    <input key="3" aria-label="chat" />,
  ]);
  field('chat').focus();
  const uncoverBoth = await cover('sidebar', 'info-pane');
  const uncoverPane = await cover('info-pane');

  field('sidebar').focus();
  field('sidebar').select();
  expect([focused(), field('sidebar').selectionEnd]).toEqual(['chat', 4]);
  field('sidebar dialog').focus();
  expect(focused()).toBe('sidebar dialog');

  await uncoverBoth();
  field('info-pane').focus();
  expect(focused()).toBe('sidebar dialog');
  field('sidebar').focus();
  expect(focused()).toBe('sidebar');

  await uncoverPane();
  expect([HTMLElement.prototype.focus, document.querySelectorAll('[data-focus-skip]').length]).toEqual([
    focus,
    0,
  ]);
});

test('a selection started behind the topmost overlay selects the overlay’s content', async () => {
  await mount([<Region key="1" name="sidebar" />, <p key="2">Delete this chat?</p>]);
  const dialog = document.querySelector('p')!;
  const entry = createOverlayStackEntry();
  entry.declareOpen(true);
  onTestFinished(entry.contain(dialog));
  onTestFinished(entry.arm());
  await cover('sidebar');
  const select = (target: Node) => {
    const event = new Event('selectstart', { bubbles: true, cancelable: true });
    target.dispatchEvent(event);
    return event.defaultPrevented;
  };
  expect([dialog, field('sidebar dialog'), field('sidebar'), document.body].map(select)).toEqual([
    false,
    false,
    true,
    true,
  ]);
  expect(document.getSelection()?.toString()).toBe('Delete this chat?');
});
