import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import {
  type CompanionScript,
  startScriptedCompanion,
} from '../../../foundation/mac-helper/testing/scriptedCompanion.ts';
import { checkAdminGroup } from './adminGroup.ts';
import { computerUsePermissionHandlers } from './computerUsePermissions.ts';
import { deviceToolPermissionHandlers } from './deviceToolPermissions.ts';
import { messagesPermissionHandlers } from './messagesPermissions.ts';

async function mac(script: CompanionScript) {
  const companion = await startScriptedCompanion(script);
  return {
    ...companion,
    installDir: '',
    isHelperPresent: () => true,
    openUrl: vi.fn(async (_url: string) => {}),
  };
}

const getMessagesCapabilities = () => ({ read: false, send: false });

test('sending mail needs Mail and then accessibility, and opens the settings of the one that is missing', async () => {
  using access = await mac({
    'device-tools/status': ({ permission }) => ({
      state: permission === 'mail' ? 'ready' : 'needs_permission',
    }),
    'device-tools/request-permission': () => ({ state: 'ready' }),
    'device-tools/mail/accessibility': () => ({ trusted: false, requested: true }),
  });
  const handlers = deviceToolPermissionHandlers(access, { getMessagesCapabilities });
  const toolIds = ['ios_read_reminders', 'mac_read_mail', 'mac_send_mail', 'health'];
  const states = await Promise.all(toolIds.map((toolId) => handlers.readDeviceToolPermission({ toolId })));
  expect(states).toEqual(['needs_permission', 'ready', 'denied', 'unavailable']);
  expect(await handlers.requestDeviceToolPermission({ toolId: 'calendar' })).toBe('ready');
  await handlers.openDeviceToolPermissionSettings({ toolId: 'mac_send_mail' });
  expect(access.openUrl.mock.calls).toEqual([[expect.stringMatching(/Privacy_Accessibility$/)]]);
  const elsewhere = deviceToolPermissionHandlers(
    { ...access, isHelperPresent: () => false },
    { getMessagesCapabilities },
  );
  expect(await elsewhere.readDeviceToolPermission({ toolId: 'calendar' })).toBe('unavailable');
});

test.each([
  ['for reading', { read: true, send: false }, ['denied', 'denied'], 'AllFiles'],
  ['for texting', { read: false, send: true }, ['needs_permission', 'ready'], 'Automation'],
  ['before reading or texting is on', { read: false, send: false }, ['denied', 'denied'], 'AllFiles'],
])('Messages needs its own permission %s', async (_, capabilities, states, pane) => {
  using access = await mac({
    'check-messages-permissions': ({ prompt }) => ({
      fullDiskAccess: false,
      automation: prompt === 'automation' ? 'granted' : 'not-asked',
    }),
  });
  const handlers = deviceToolPermissionHandlers(access, { getMessagesCapabilities: () => capabilities });
  const tool = { toolId: 'messages' };
  const found = await handlers.readDeviceToolPermission(tool);
  expect([found, await handlers.requestDeviceToolPermission(tool)]).toEqual(states);
  await handlers.openDeviceToolPermissionSettings(tool);
  expect(access.openUrl.mock.calls).toEqual([[expect.stringMatching(new RegExp(`Privacy_${pane}$`))]]);
});

test('a Messages prompt that did not appear fails the check, except for full disk access', async () => {
  using access = await mac({
    'check-messages-permissions': () => ({
      fullDiskAccess: 'yes',
      automation: 'denied',
      contacts: 'granted',
    }),
  });
  const { checkMessagesPermissions } = messagesPermissionHandlers(access);
  for (const prompt of [undefined, 'fullDiskAccess', 'contacts'] as const)
    expect(await checkMessagesPermissions({ prompt })).toEqual({
      fullDiskAccess: false,
      automation: 'denied',
      contacts: 'granted',
    });
  await expect(checkMessagesPermissions({ prompt: 'automation' })).rejects.toMatchObject({
    detail: 'The macOS Automation consent prompt did not run.',
  });
});

test('the kind of account is looked up once, and only while a grant is missing', async () => {
  let screenRecording = true;
  using access = await mac({ 'computer-use/permissions': () => ({ accessibility: true, screenRecording }) });
  const program = join(access.env.HOME, 'groups');
  expect(await checkAdminGroup(program)).toEqual({ failure: 'spawn-failed' });
  writeFileSync(program, '#!/bin/sh\necho "no $4 is NOT a member of $5"; exit 67', { mode: 0o755 });
  const checkAccount = vi.fn(() => checkAdminGroup(program));
  const handlers = computerUsePermissionHandlers(access, { isEnabled: () => true, checkAccount });
  const readAccount = async () => (await handlers.readComputerUsePermissions()).macAccount;
  expect(await readAccount()).toBe('unknown');
  screenRecording = false;
  expect([await readAccount(), await readAccount()]).toEqual(['standard', 'standard']);
  expect(checkAccount).toHaveBeenCalledOnce();
});
