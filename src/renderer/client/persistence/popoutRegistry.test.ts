import { expect, test } from 'vitest';
import { popoutRegistry } from './popoutRegistry.ts';
import { registryOver } from '../testing/storedTexts.ts';

test('a pop-out keeps its drafts, and leaves the main window’s records alone', async () => {
  const stored = new Map<string, string>();
  const main = registryOver(stored);
  const popout = popoutRegistry(main);
  await main.register('shell-account').write('ada', 'main');
  await popout.register('shell-account').write('ada', 'pop-out');
  await popout.register('shell-account').clear('ada');
  await popout.register('composer-drafts').writeSub('ada', 'bot', 'typed');
  expect([...stored.values()].map((text) => JSON.parse(text).value)).toEqual(['main', 'typed']);
});
