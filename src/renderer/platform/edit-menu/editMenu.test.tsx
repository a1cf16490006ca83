import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { EditMenu } from './EditMenu.tsx';

test.each(['Copy', 'Escape'])('after %s, the message has the focus, not its first link', async (end) => {
  Object.assign(document, { execCommand: () => true });
  onTestFinished(() => void Reflect.deleteProperty(document, 'execCommand'));
  await mount(
    <>
      <article tabIndex={-1}>
        <p>Some words</p>
        <a href="https://site.example/">A link</a>
      </article>
      <EditMenu paste={async () => {}} />
    </>,
  );
  const [message, words] = ['article', 'p'].map((name) => document.querySelector<HTMLElement>(name)!);
  message!.focus();
  getSelection()!.selectAllChildren(words!);
  await act(async () => void words!.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true })));
  const item = await vi.waitFor(() => {
    const found = document.querySelector<HTMLElement>('[role="menuitem"]');
    expect(found?.closest('[role="menu"]')?.contains(document.activeElement)).toBe(true);
    return found!;
  });
  const escape = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
  await act(async () => {
    if (end === 'Copy') item.click();
    else item.dispatchEvent(escape);
  });
  await vi.waitFor(() => expect(document.querySelector('[role="menu"]')).toBe(null));
  expect(document.activeElement).toBe(message);
});
