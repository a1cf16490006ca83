import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { SidebarContext, type SidebarParts } from '../sidebarContext.ts';
import { createSidebarState } from '../sidebarState.ts';
import { RenameField } from './RenameField.tsx';

test('a name given on another device while the field is open is kept, unless the user types one', async () => {
  const parts: Partial<SidebarParts> = { state: createSidebarState() };
  const renamedTo = async (written?: string) => {
    const onRename = vi.fn<(name: string) => void>();
    const field = (name: string) => (
      <SidebarContext value={parts as SidebarParts}>
        <RenameField subject={{ kind: 'agent', id: 'a' }} label="Bot name" {...{ name, onRename }} />
      </SidebarContext>
    );
    const { container, render } = await mount(field('Pip'));
    await render(field('Pip of the phone'));
    const input = container.querySelector('input')!;
    if (written) input.value = written;
    await act(async () => input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
    return onRename.mock.calls.flat();
  };
  expect(await renamedTo()).toEqual([]);
  expect(await renamedTo('Fern')).toEqual(['Fern']);
});
