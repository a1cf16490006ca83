import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { InputGroup } from './InputGroup.tsx';

test('a disabled group disables all in it', async () => {
  const { container } = await mount(
    <InputGroup.Root disabled shape="pill">
      <InputGroup.Input aria-label="Place" />
      <InputGroup.IconButton icon="x" aria-label="Clear" disabled={false} />
    </InputGroup.Root>,
  );
  expect(container.querySelector('input')!.disabled).toBe(true);
  expect(container.querySelector('button')!.disabled).toBe(true);
});

test('an icon button outside a group names the mistake', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await expect(mount(<InputGroup.IconButton icon="x" />)).rejects.toThrow('InputGroup.IconButton');
});

test('keys that an input method uses stay in the field', async () => {
  const onEnter = vi.fn();
  const { container } = await mount(
    <form onKeyDown={onEnter}>
      <InputGroup.Root>
        <InputGroup.Input aria-label="Place" />
      </InputGroup.Root>
    </form>,
  );
  for (const marks of [{ isComposing: true }, { keyCode: 229 }, {}]) {
    const press = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, ...marks });
    container.querySelector('input')!.dispatchEvent(press);
  }
  expect(onEnter).toHaveBeenCalledOnce();
});
