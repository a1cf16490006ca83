import { expect, onTestFinished, test } from 'vitest';
import type { Client } from '../../client/client.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { palette } from './paletteState.ts';
import { PaletteTypeAhead } from './PaletteTypeAhead.tsx';

test('keys typed before the palette has loaded become its query and reach nothing else', async () => {
  onTestFinished(palette.close);
  const client = { desktop: { initialEnvironment: { platform: 'linux' }, popoutAgentId: null } } as Client;
  const { container } = await mount(
    <TambClientProvider client={client}>
      <PaletteTypeAhead />
      <input />
    </TambClientProvider>,
  );
  const composer = container.querySelector('input')!;
  const heard: string[] = [];
  composer.addEventListener('keydown', ({ key }) => void heard.push(key));
  const press = (key: string, options: KeyboardEventInit = {}) =>
    composer.dispatchEvent(
      new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...options }),
    );

  press('a');
  press('k', { code: 'KeyK', ctrlKey: true });
  // Held a little longer.
  press('k', { code: 'KeyK', ctrlKey: true, repeat: true });
  for (const key of ['o', 't', 'x', 'Backspace', 'Shift', 'I', 's']) press(key);
  expect([palette.opened.get()?.query, heard]).toEqual(['otIs', ['a', 'Shift']]);
  press('Escape');
  press('b');
  expect([palette.opened.get(), heard]).toEqual([null, ['a', 'Shift', 'b']]);
});
