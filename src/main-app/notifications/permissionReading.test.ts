import { expect, test } from 'vitest';
import { createPermissionReader } from './permissionReading.ts';

const answering = (answer: () => Promise<unknown>) => () =>
  ({ kind: 'loaded', native: { notification_settings_async: answer } }) as const;

test.each([
  [
    { authorization: 'provisional', alerts: 'enabled' },
    { osPermission: 'granted', osSetting: 'provisional', macosAlertSetting: 'enabled' },
  ],
  [{ authorization: 'notDetermined' }, { osPermission: 'undetermined' }],
  [{ authorization: 'newer' }, { kind: 'unknown', reason: 'read_failed' }],
  [null, { kind: 'unknown', reason: 'read_failed' }],
])('reads the permission in the system’s answer %j', async (answer, expected) => {
  const read = createPermissionReader({ platform: 'darwin', loadNative: answering(async () => answer) });
  expect(await read()).toMatchObject(expected);
});

test('a permission that can’t be read comes with the reason', async () => {
  const failing = answering(() => Promise.reject(new RangeError('away')));
  expect(await createPermissionReader({ platform: 'darwin', loadNative: failing })()).toMatchObject({
    reason: 'read_failed',
    readError: 'RangeError',
  });
  // The module comes with the Mac's app alone.
  expect(await createPermissionReader({ platform: 'darwin' })()).toMatchObject({
    reason: 'native_unavailable',
  });
  expect(await createPermissionReader({ platform: 'linux' })()).toEqual({
    kind: 'unknown',
    reason: 'unsupported_platform',
  });
});
