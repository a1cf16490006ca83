import { act, type ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { DialogRoot } from '../dialog/DialogRoot.tsx';
import { Menu } from '../menu/Menu.tsx';
import { Select } from '../select/Select.tsx';
import { Popover } from './Popover.tsx';

const named = (name: string) => document.querySelector<HTMLElement>(`[aria-label="${name}"]`)!;
const focusIsOn = (name: string | null) =>
  vi.waitFor(() => expect(document.activeElement?.getAttribute('aria-label') ?? null).toBe(name));

const popups: [string, (isOpen: boolean) => ReactNode][] = [
  [
    'dialog',
    (isOpen) => (
      <DialogRoot key="popup" open={isOpen} aria-label="Popup">
        <input autoFocus aria-label="Inside" />
      </DialogRoot>
    ),
  ],
  [
    'popover',
    (isOpen) => (
      <Popover.Root key="popup" open={isOpen}>
        <Popover.Content aria-label="Popup">
          <button type="button" aria-label="Inside" />
        </Popover.Content>
      </Popover.Root>
    ),
  ],
  [
    'menu',
    (isOpen) => (
      <Menu.Root key="popup" open={isOpen}>
        <Menu.Content aria-label="Popup">
          <Menu.Item>Hide</Menu.Item>
        </Menu.Content>
      </Menu.Root>
    ),
  ],
];

test.each(popups)(
  'closing a %s returns the focus to the control that had it, never to another',
  async (_, popup) => {
    const page = (isOpen: boolean, isListed = true, isIn = (rows: ReactNode) => rows) => (
      <>
        <div tabIndex={-1} aria-label="Bots">
          <button type="button" aria-label="Juniper" />
        </div>
        {isIn(isListed && <button key="row" type="button" aria-label="Otis" />)}
        {popup(isOpen)}
      </>
    );
    const { render } = await mount(page(false));
    const openFrom = async (name: string, isIn?: (rows: ReactNode) => ReactNode) => {
      named(name).focus();
      await render(page(true, true, isIn));
      await vi.waitFor(() => expect(document.activeElement?.closest('[aria-label="Popup"]')).toBeTruthy());
    };
    for (const opener of ['Juniper', 'Otis', 'Bots']) {
      await openFrom(opener);
      await render(page(false));
      await focusIsOn(opener);
    }
    await openFrom('Otis');
    await render(page(false, false));
    await vi.waitFor(() => expect(named('Popup')).toBeNull());
    await focusIsOn(null);

    const inSettings = (rows: ReactNode) => (
      <DialogRoot key="settings" open aria-label="Settings">
        <button type="button" aria-label="Close" />
        {rows}
      </DialogRoot>
    );
    named('Juniper').focus();
    await render(page(false, true, inSettings));
    await focusIsOn('Close');
    await openFrom('Otis', inSettings);
    await render(page(false, false, inSettings));
    await focusIsOn('Settings');
  },
);

test('a dialog opened by choosing an option returns the focus to the list’s button', async () => {
  const page = (isAsked: boolean) => (
    <>
      <Select.Root ariaLabel="Approvals" options={[{ value: 'all', label: 'All' }]} onValueChange={ask} />
      <DialogRoot open={isAsked} aria-label="Sure?">
        <button type="button" aria-label="Yes" />
      </DialogRoot>
    </>
  );
  let ask = () => {};
  const { render } = await mount(page(false));
  ask = () => void render(page(true));
  await render(page(false));
  named('Approvals').focus();
  await act(async () => named('Approvals').click());
  const option = document.querySelector<HTMLElement>('[role="option"]')!;
  await vi.waitFor(() => expect(document.activeElement).toBe(option));
  await act(async () => {
    option.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  });
  await focusIsOn('Yes');
  await render(page(false));
  await focusIsOn('Approvals');
});
