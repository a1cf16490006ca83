import { expect, test } from 'vitest';
import type { VncClientUi, VncSession } from '../../../contracts/bridges/vncClient.ts';
import { prepareClient } from './injectedScript.ts';

function connectedClient(path: string) {
  const opened: unknown[] = [];
  const settings = new Map<string, unknown>([['path', path]]);
  const ui: VncClientUi = {
    isConnected: true,
    mayReconnect: true,
    session: null,
    readSetting: (name) => settings.get(name),
    forceSetting: (name, value) => void settings.set(name, value),
    connect() {
      opened.push(settings.get('path'));
      ui.session = {} as VncSession;
    },
  };
  ui.connect();
  return { ui, opened };
}

test('a resumed connection is ready only after reconnecting without the resume parameters', () => {
  const { ui, opened } = connectedClient('ws?resume=1&token=a%20b');
  expect(prepareClient(ui, ['resume'], false)).toBe(false);
  const wrapped = ui.connect;
  ui.forceSetting('path', 'ws?token=a%20b&resume=2');
  ui.connect();
  expect(opened.at(-1)).toBe('ws?token=a%20b');
  expect(prepareClient(ui, ['resume'], false)).toBe(true);
  expect(ui.connect).toBe(wrapped);
});

test.each([
  ['ws?token=a', false],
  ['ws?resume=1', true],
])('the client at %s needn’t connect again, where it may keep its socket: %s', (path, mayKeep) =>
  expect(prepareClient(connectedClient(path).ui, ['resume'], mayKeep)).toBe(true),
);
