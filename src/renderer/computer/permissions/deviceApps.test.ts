import { expect, test } from 'vitest';
import { appOfBundleId, appOfToolId, bundleIdOfApp, toolIdOfApp } from './deviceApps.ts';

test.each([
  ['mobile_get_location', 'location'],
  [toolIdOfApp('location'), 'location'],
  ['mail_send', 'mail'],
  ['messages', undefined],
  [undefined, undefined],
])('the tool %s belongs to %s', (toolId, app) => expect(appOfToolId(toolId)).toBe(app));

test('an app is known by its bundle', () => {
  expect(appOfBundleId(bundleIdOfApp('location'))).toBe('location');
  expect(appOfBundleId('com.apple.iCal')).toBe('calendar');
  expect(appOfBundleId('com.apple.MobileSMS')).toBeUndefined();
});
