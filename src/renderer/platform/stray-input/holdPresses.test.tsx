import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { holdPresses } from './holdPresses.ts';
import { parseHotkeys } from '../input/hotkeyText.ts';
import { offerChords } from '../input/offeredChords.ts';

beforeEach(() => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
});

async function showPane() {
  const onPress = vi.fn();
  const button = (name: string) => <button type="button" title={name} onClick={() => onPress(name)} />;
  const view = (late: readonly string[] = []) => (
    <>
      {button('chat')}
      <aside className="tamb-info-pane">
        {['shown', ...late].map((name) => (
          <span key={name}>{button(name)}</span>
        ))}
        <input title="field" />
      </aside>
    </>
  );
  const { container, render } = await mount(view());
  const find = (name: string) => container.querySelector<HTMLElement>(`[title="${name}"]`)!;
  const send = (name: string, event: Event) => (find(name).dispatchEvent(event), !event.defaultPrevented);
  const gesture = { bubbles: true, cancelable: true, detail: 1 };
  holdPresses('info-pane');
  return {
    pressed: () => onPress.mock.calls.flat(),
    showLate: () => render(view(['late'])),
    down: (name: string) => send(name, new MouseEvent('pointerdown', gesture)),
    up: (name: string) => send(name, new MouseEvent('pointerup', gesture)),
    click: (name: string) => send(name, new MouseEvent('click', gesture)),
    key: (name: string, key: string) =>
      send(name, new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })),
    press(name: string) {
      this.down(name);
      this.up(name);
      this.click(name);
    },
  };
}

test('what comes by itself takes no press until there was none for a moment; all else answers', async () => {
  const page = await showPane();
  for (const afterMs of [10, 590, 590]) {
    vi.advanceTimersByTime(afterMs);
    page.press('shown');
    page.press('chat');
  }
  expect(page.pressed()).toEqual(['chat', 'chat', 'chat']);
  vi.advanceTimersByTime(610);
  await page.showLate();
  page.press('late');
  vi.advanceTimersByTime(610);
  page.press('late');
  expect(page.pressed().slice(3)).toEqual(['late']);
});

test('whoever presses on and on gets through, also while more is being drawn', async () => {
  const page = await showPane();
  await page.showLate();
  for (let press = 0; press < 4; press += 1) {
    vi.advanceTimersByTime(500);
    page.press('shown');
  }
  expect(page.pressed()).toEqual(['shown', 'shown']);
});

test('a press that lasts until presses count still does nothing, and a drag from elsewhere ends', async () => {
  const page = await showPane();
  page.down('chat');
  expect(page.up('shown')).toBe(true);
  page.down('shown');
  holdPresses('info-pane');
  vi.advanceTimersByTime(800);
  page.up('shown');
  page.click('shown');
  expect(page.pressed()).toEqual([]);
});

test.each([
  ['shown', 'Enter', false],
  ['shown', ' ', false],
  ['shown', 'Tab', true],
  ['field', 'Enter', false],
  ['field', ' ', true],
  ['chat', 'Enter', true],
])('for somebody who types on, %s takes the key "%s": %s', async (name, key, isTaken) => {
  const page = await showPane();
  document.querySelector<HTMLElement>(`[title="${name}"]`)!.focus();
  vi.advanceTimersByTime(400);
  page.key(name, 'x');
  vi.advanceTimersByTime(400);
  expect(page.key(name, key)).toBe(isTaken);
  vi.advanceTimersByTime(610);
  expect(page.key(name, key)).toBe(true);
});

test('what the user opens over it by a shortcut takes Enter at once', async () => {
  onTestFinished(offerChords(parseHotkeys('mod+k', false)));
  const page = await showPane();
  const shortcut = { key: 'k', code: 'KeyK', ctrlKey: true, bubbles: true };
  document.querySelector('[title="field"]')!.dispatchEvent(new KeyboardEvent('keydown', shortcut));
  page.key('field', 'x');
  expect(page.key('field', 'Enter')).toBe(true);
});
