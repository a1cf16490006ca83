import { expect, test } from 'vitest';
import { createCredentialChanges } from './credentialChanges.ts';
import type { McpDisplayServer } from './displayServer.ts';

const row = (serverIdentifier: string, more: Partial<McpDisplayServer>): McpDisplayServer => ({
  id: serverIdentifier,
  name: serverIdentifier,
  serverIdentifier,
  isTeamServer: false,
  disabledByTeamAdminPolicy: false,
  ...more,
});
const shop = { accounts: [{ accountKey: 'shop', hasToken: true }] };

test('a sign-in in this app doesn’t count as an outside change, but one elsewhere does', () => {
  const changes = createCredentialChanges();
  const take = (...rows: McpDisplayServer[]) => changes.takeSignedInCredentialChanges(rows);
  expect(take(row('mail', {}), row('files', { pluginId: '7' }))).toBe(true);
  changes.expect({ server: 'mail', accountKey: 'shop' }, ['7']);
  const [mail, files] = [row('mail', shop), row('files', { pluginId: '7', hasDefaultSlotToken: true })];
  expect(take(mail, files)).toBe(true);
  expect(take(mail, files)).toBe(true);
  // Signing out elsewhere counts as well, though this app had signed in.
  expect(take(mail, row('files', { pluginId: '7' }))).toBe(false);
  expect(take(files)).toBe(false);
});
