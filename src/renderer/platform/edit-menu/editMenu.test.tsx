import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { EditMenu } from './EditMenu.tsx';

/** Returns the first item once the menu has the focus. */
async function rightClick(target: Element): Promise<HTMLElement> {
  await act(async () => void target.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true })));
  return vi.waitFor(() => {
    const found = document.querySelector<HTMLElement>('[role="menuitem"]');
    expect(found?.closest('[role="menu"]')?.contains(document.activeElement)).toBe(true);
    return found!;
  });
}

test.each(['Copy', 'Escape'])(
  'after %s in its menu, a message gets the focus back, not its first link',
  async (end) => {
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
    const item = await rightClick(words!);
    const escape = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
    await act(async () => {
      if (end === 'Copy') item.click();
      else item.dispatchEvent(escape);
    });
    await vi.waitFor(() => expect(document.querySelector('[role="menu"]')).toBe(null));
    expect(document.activeElement).toBe(message);
  },
);

test('“Paste” asks the host only after the menu has closed and the field has the focus again', async () => {
  const met: unknown[] = [];
  const paste = async () => void met.push(document.querySelector('[role="menu"]'), document.activeElement);
  await mount(
    <>
      <textarea />
      <EditMenu paste={paste} />
    </>,
  );
  const field = document.querySelector('textarea')!;
  await rightClick(field);
  const items = [...document.querySelectorAll<HTMLElement>('[role="menuitem"]')];
  await act(async () => items.find(({ textContent }) => textContent.startsWith('Paste'))!.click());
  await vi.waitFor(() => expect(met).toEqual([null, field]));
});
