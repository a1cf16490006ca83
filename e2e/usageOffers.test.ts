import { expect, test } from 'vitest';
import { accessibilityFaults } from './harness/accessibilityFaults.ts';
import { journey } from './harness/journey.ts';

const app = journey({ world: {}, signedIn: 'ada.lovelace@example.test' });

const dialog = () => app.page.getByRole('dialog');
const button = (name: string) => app.page.getByRole('button', { name, exact: true });

test('a usage warning doesn’t disturb the user’s typing, and stays away once it is dismissed', async () => {
  await app.chat.botRow('Box Bot').click();
  await app.chat.send('usage 92');
  await app.chat.field.pressSequentially('Half a thought');
  const warning = app.page.getByText("You've used 90% of this week's usage");
  await warning.waitFor();
  await app.page.keyboard.type(', and the rest');
  await expect.poll(app.chat.draft).toBe('Half a thought, and the rest');
  const [above, field] = await Promise.all([warning.boundingBox(), app.chat.field.boundingBox()]);
  expect(above!.y + above!.height).toBeLessThan(field!.y);
  expect(await accessibilityFaults(app.page)).toEqual([]);

  await button('Dismiss').click();
  await warning.waitFor({ state: 'detached' });
  await app.page.keyboard.type('.');
  await expect.poll(app.chat.draft).toBe('Half a thought, and the rest.');
});

test('at the limit, sharing data resets the usage, and an unanswered prompt can be asked again', async () => {
  await app.chat.send('usage 100');
  await button('Use reset').waitFor();
  await button('Refer a friend').waitFor();
  await button('Share data for more usage').click();
  await dialog().getByText('Keep going this week?').waitFor();
  expect(await accessibilityFaults(app.page)).toEqual([]);
  // The user may still be typing a message, so this key must not press anything.
  await app.page.keyboard.press('Space');
  await button('Allow and reset').click();
  await dialog().getByText('You’re back at 0%').waitFor();
  await button('Use reset').waitFor({ state: 'detached' });
  await button('Done').and(app.page.locator(':focus')).waitFor();
  await app.page.keyboard.press('Enter');
  await dialog().waitFor({ state: 'detached' });
  await button('Ask again').waitFor();
});

test('a saved usage reset is used once, even after a double click', async () => {
  await app.chat.send('usage 92');
  await app.page.keyboard.press('ControlOrMeta+,');
  await dialog().getByRole('button', { name: 'Usage', exact: true }).click();
  await dialog().getByText('92% used').waitFor();
  await button('Use reset').first().dblclick();
  await app.page.getByRole('alertdialog').getByRole('button', { name: 'Use reset' }).dblclick();
  await dialog().getByText('Your weekly usage is back at 0%').waitFor();
  await dialog().getByText('0% used', { exact: true }).waitFor();
  await expect.poll(() => button('Use reset').count()).toBe(1);
  expect(await app.cloud.control.calls({ call: 'RedeemTambBankedReset' })).toHaveLength(1);
  expect(await accessibilityFaults(app.page)).toEqual([]);
  await app.page.keyboard.press('Escape');
});

test('users can’t invite themselves, or too many friends in one day', async () => {
  await button('Invite a friend').click();
  const invite = async (email: string) => {
    await dialog().getByLabel('Their email address').fill(email);
    await app.page.keyboard.press('Enter');
  };
  await invite('ada.lovelace@example.test');
  await dialog().getByText('That’s your own address').waitFor();
  expect(await accessibilityFaults(app.page)).toEqual([]);
  // The result of an invite names its address if the field already holds the next one.
  await app.cloud.control.setFault({ call: 'SendBonfireInvite', times: 1, does: { kind: 'hold-reply' } });
  await invite('ada.lovelace@example.test');
  await dialog().getByLabel('Their email address').fill('ines@');
  await app.cloud.control.clearFaults();
  await dialog().getByRole('alert').getByText('ada.lovelace@example.test').waitFor();
  // The same invite is sent twice, and the dialog is closed in between.
  await invite('unsure@friends.test');
  await dialog().getByText('Your invite may be on its way').waitFor();
  await app.page.keyboard.press('Escape');
  await button('Invite a friend').click();
  await invite('unsure@friends.test');
  await dialog().getByText('Your invite may be on its way').waitFor();
  const sent = await app.cloud.control.calls({ call: 'SendBonfireInvite' });
  const keys = sent.map(({ body }) => body as { email: string; idempotencyKey: string });
  const unsure = keys.filter(({ email }) => email.startsWith('unsure'));
  expect(unsure).toHaveLength(2);
  expect(unsure[0]!.idempotencyKey).toMatch(/^[\da-f-]{36}$/);
  expect(unsure[1]).toEqual(unsure[0]);

  await invite('ines@friends.test');
  await dialog().getByText('Your invite to ines@friends.test is on its way.').waitFor();
  await invite('many@friends.test');
  await dialog().getByText('That’s a lot of invites for one day').waitFor();
  await expect.poll(() => button('Send invite').isDisabled()).toBe(true);
  await button('Post on Zell').click();
  await expect.poll(() => app.openedUrls().join()).toContain('invited%2Ffriend-');
});
