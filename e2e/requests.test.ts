import { existsSync, readFileSync } from 'node:fs';
import { describe, expect, test } from 'vitest';
import { localToolConsentPaths } from '../src/foundation/local-tools/paths.ts';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { journey } from './harness/journey.ts';

const app = journey({ world: {}, signedIn: true });

const log = () => app.page.getByRole('log');
const button = (name: string) => log().getByRole('button', { name, exact: true });
const settled = (label: string) => log().locator('.tamb-settled', { hasText: label });
const countOf = async (call: string) => (await app.cloud.control.calls({ call })).length;

function approvalsHere(): unknown[] {
  const { approvalsPath } = localToolConsentPaths(app.installation.dataFolder);
  return existsSync(approvalsPath) ? JSON.parse(readFileSync(approvalsPath, 'utf8')).approvals : [];
}

describe.each([
  [
    'Box Bot',
    'resolveLocalToolPermission',
    { kind: 'answer', status: 200, body: { dispatched: false } } as const,
  ],
  ['Server Bot', 'ResolveOrvoBotLocalToolPermission', backendRefusal('unavailable')],
])('%s', (bot, call, refusal) => {
  test('"Allow once" counts once: pressed twice, and without a reply', async () => {
    await app.chat.botRow(bot).click();
    await app.chat.send('tool read');
    await app.cloud.control.setFault({ call, times: 1, does: { kind: 'lose-reply' } });
    await button('Allow once').evaluate((allow: HTMLElement) => {
      allow.click();
      allow.click();
    });
    await settled('Allowed once').waitFor();
    await app.chat.said(bot, 'That’s done.').waitFor();
    expect(await countOf(call)).toBe(1);
    expect(approvalsHere()).toMatchObject([{ action: 'list-directory', target: '~/Documents/Taxes' }]);
  });

  test('a refused delivery says so, and neither it nor the denial leaves an approval', async () => {
    await app.chat.send('tool read');
    await expect.poll(approvalsHere).toEqual([]);
    await app.cloud.control.setFault({ call, times: 1, does: refusal });
    await button('Allow once').click();
    await log().getByRole('alert').waitFor();
    expect(approvalsHere()).toEqual([]);
    await app.page.keyboard.press('Escape');
    await settled('Denied').waitFor();
    expect(approvalsHere()).toEqual([]);
  });

  test('a question keeps what was chosen and typed while another chat is open', async () => {
    await app.chat.send('ask many');
    await button('Wednesday').press('Space');
    await app.page.keyboard.press('a');
    await log().getByLabel('Your own answer').fill('Any evening');
    await app.chat.botRow(bot === 'Box Bot' ? 'Server Bot' : 'Box Bot').click();
    await button('Done').waitFor({ state: 'detached' });
    await app.chat.botRow(bot).click();
    await button('Done').click();
    await app.chat.said(bot, 'You chose mon, wed, Any evening.').waitFor();
  });

  test('a connector is granted from the menu', async () => {
    await app.chat.send('grant');
    await button('More ways to allow').click();
    await app.page.getByRole('menuitem', { name: 'Always allow for this Bot' }).click();
    await app.chat.said(bot, 'High tide').waitFor();
    await settled('Always allowed for this Bot').waitFor();
  });
});

test('an answer that is still on its way is so after the card was away', async () => {
  const call = 'ResolveOrvoBotLocalToolPermission';
  await app.chat.send('tool read');
  await app.cloud.control.setFault({ call, times: 1, does: { kind: 'wait', ms: 60_000 } });
  await button('Allow once').click();
  await app.chat.botRow('Box Bot').click();
  await button('Allowing').waitFor({ state: 'detached' });
  await app.chat.botRow('Server Bot').click();
  await button('Allowing').waitFor();
  expect(await button('Deny').isDisabled()).toBe(true);
});
