import { act } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { sidebarToggleButton } from './sidebarToggleButton.ts';

test('the button that takes the place of the pressed one takes its focus, but not that of others', async () => {
  const form = (name: string) => (
    <>
      <button type="button" key={name} id={name} {...sidebarToggleButton} />
      <input />
    </>
  );
  const { container, render } = await mount(form('fold'));
  container.querySelector('button')!.focus();
  await render(form('unfold'));
  expect(document.activeElement?.id).toBe('unfold');
  await act(async () => container.querySelector('input')!.focus());
  await render(form('fold'));
  expect(document.activeElement?.tagName).toBe('INPUT');
});
