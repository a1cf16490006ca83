import { expect, test } from 'vitest';
import { accessFaults } from './harness/accessFaults.ts';
import { journey } from './harness/journey.ts';

const app = journey({
  world: 'everyday',
  signedIn: true,
  expects: ['meeting-server-leave'],
});

const dialog = () => app.page.getByRole('dialog');
const saying = (words: string | RegExp) => dialog().getByText(words).waitFor();
const button = (name: string) => app.page.getByRole('button', { name, exact: true });

async function askForCode(number = '+44 7700 900418'): Promise<void> {
  await button('Link…').click();
  await dialog().locator('input[type="tel"]:focus').waitFor();
  await app.page.keyboard.type(`${number}\n`);
}

test('phones are linked by keyboard, after two wrong codes, with a second one, and when the answer is lost', async () => {
  await app.cloud.control.setHabits({ texting: { resendMs: 1000 } });
  await app.chat.botRow('Juniper').click();
  await button('Details of Juniper').last().waitFor();
  await app.page.keyboard.press('Control+,');
  await askForCode();
  await saying('Type the code');
  for (const [code, left] of [
    ['111111', '2 tries left'],
    ['222222', '1 try left'],
  ] as const) {
    await app.page.keyboard.type(code);
    await saying(new RegExp(left));
  }
  expect(await accessFaults(app.page)).toEqual([]);
  await button('Didn’t get it?').click();
  await button('Send again').click();
  await saying('Type the code');
  await app.page.keyboard.type('123456');
  await saying('You can text Juniper now');
  await app.page.keyboard.press('Enter');
  await app.page.getByText('+1 202 555 0100').waitFor();
  await askForCode();
  await saying('Already linked');
  await app.page.keyboard.press('Escape');
  await dialog().getByText('Already linked').waitFor({ state: 'detached' });

  await askForCode('+44 7700 900420');
  await saying('Type the code');
  const confirming = { call: 'ConfirmOrvoBotMessagingPhoneCode', times: 1 };
  await app.cloud.control.setFault({ ...confirming, does: { kind: 'answer', status: 503 } });
  await app.page.keyboard.type('123456');
  await saying('Couldn’t reach the service');
  await app.cloud.control.setFault({ ...confirming, does: { kind: 'lose-reply' } });
  await app.page.keyboard.press('Enter');
  await saying('You can text Juniper now');
  await app.page.keyboard.press('Enter');
  await dialog().getByText('You can text Juniper now').waitFor({ state: 'detached' });
  await app.page.keyboard.press('Escape');
});

test('a Bot turns its camera on in a call, and says so when it can’t leave', async () => {
  await app.chat.send('meeting');
  await button('Details of Juniper').last().click();
  await app.page.getByRole('tab', { name: 'Meetings' }).click();
  await app.page.getByText('In the call').waitFor();
  const choose = async (item: string) => {
    await app.page.getByRole('button', { name: /House meeting/ }).click();
    await app.page.getByRole('menuitem', { name: item }).click();
  };
  await choose('Turn On Camera');
  await choose('Turn Off Camera');
  await app.cloud.control.setFault({
    call: 'LeaveOrvoBotServerMeeting',
    times: 1,
    does: { kind: 'answer', status: 503 },
  });
  await choose('Quit Meeting');
  await button('Quit Meeting').click();
  await app.page.getByText('Your Bot couldn’t leave “House meeting”. Try again').waitFor();
  // As if another manager had been quicker.
  await app.cloud.control.setFault({
    call: 'LeaveOrvoBotServerMeeting',
    times: 1,
    does: { kind: 'lose-reply' },
  });
  await button('Quit Meeting').click();
  await app.page.getByText('Your Bot no longer attends “House meeting”').waitFor();
  await app.page.getByRole('heading', { name: 'Past meetings' }).waitFor();
});
