import { join } from 'node:path';
import { describe, expect, test, vi } from 'vitest';
import { findTexts } from './harness/findTexts.ts';
import { journey } from './harness/journey.ts';
import { PATIENCE_MS, until } from './harness/until.ts';

const app = journey({ world: {}, signedIn: true });

const ways = [
  { bot: 'Box Bot', send: 'sendPrompt', status: 'promptAcceptanceStatus' },
  { bot: 'Server Bot', send: 'SendOrvoBotUserMessage', status: 'GetOrvoBotSendStatus' },
];

async function expectOneTurn(bot: string, prompt: string) {
  await app.chat.said(bot, prompt).waitFor();
  await expect.poll(() => app.chat.said('You', prompt).count()).toBe(1);
  expect(await app.chat.said(bot, prompt).count()).toBe(1);
  expect(await app.chat.draft()).toBe('');
}

describe.each(ways)('$bot', ({ bot, send, status }) => {
  test('a sent prompt always has exactly one row, also while its echo replaces it', async () => {
    const prompt = `Good morning, ${bot}`;
    await app.chat.botRow(bot).click();
    await app.page.getByRole('main', { name: bot }).waitFor();
    const counts = await app.page.evaluateHandle((words) => {
      const seen = [0];
      new MutationObserver(() => {
        const rows = [...document.querySelectorAll('[role=log] :is(article, [role=article])')].filter(
          (row) => row.ariaLabel === 'You' && row.textContent.includes(words),
        );
        if (rows.length !== seen.at(-1)) seen.push(rows.length);
      }).observe(document, { subtree: true, childList: true, characterData: true });
      return seen;
    }, prompt);
    await app.chat.send(prompt);
    await expectOneTurn(bot, prompt);
    expect((await counts.jsonValue()).slice(0, 3)).toEqual([0, 1]);
  });

  test('a prompt whose reply is lost shows "not delivered yet" until the cloud confirms it, and is sent once', async () => {
    const { control } = app.cloud;
    const prompt = `Is ${bot} there?`;
    await control.cutEventStreams({ kind: 'silence' });
    for (const call of [
      'WatchOrvoBotTranscripts',
      'ListOrvoBotTranscriptEntries',
      'getAgentTranscriptTail',
      status,
    ])
      await control.setFault({ call, does: { kind: 'answer', status: 503 } });
    await control.endWatchStreams();
    await control.setFault({ call: send, does: { kind: 'lose-reply' } });
    await app.chat.send(prompt);
    await app.page.getByText('Not delivered yet').waitFor();

    await control.clearFaults();
    await control.cutEventStreams({ kind: 'drop' });
    await expectOneTurn(bot, prompt);
    await app.page.getByText('Not delivered yet').waitFor({ state: 'detached' });
  });

  test('a prompt survives if the page is killed right after Enter', async () => {
    const prompt = `Last words to ${bot}`;
    await app.chat.field.fill(prompt);
    // People type slowly enough for all but the last moment to be stored. A driver fills in everything at once.
    const kept = join(app.dataFolder, 'client-persistence');
    await expect.poll(() => findTexts(kept, [prompt])).toHaveLength(1);
    await app.chat.field.press('Enter');
    app.crash(/--type=renderer/);
    await vi.waitFor(
      async () => {
        await app.attach();
        await app.page.getByRole('main', { name: bot }).waitFor({ timeout: 2000 });
      },
      { timeout: PATIENCE_MS },
    );
    // If the page was killed before the journal had the prompt, it is still the draft.
    const isDraft = await until('the prompt', async () => {
      if ((await app.chat.draft()) === prompt) return true;
      return (await app.chat.said('You', prompt).count()) > 0 ? false : undefined;
    });
    if (isDraft) await app.chat.field.press('Enter');
    await expectOneTurn(bot, prompt);
  });
});

test('a refused prompt goes back into the field, and is still there after a restart', async () => {
  const body = { error: 'Too long.', failureCode: 'send/message-too-long' };
  await app.cloud.control.setFault({
    call: 'sendPrompt',
    times: 1,
    does: { kind: 'answer', status: 400, body },
  });
  await app.chat.botRow('Box Bot').click();
  await app.chat.send('A novel');
  await app.page.getByRole('alert').getByText('It is too long.').waitFor();
  await app.quit();
  await app.start();
  await expect.poll(() => app.chat.draft()).toBe('A novel');
  expect(await app.chat.said('You', 'A novel').count()).toBe(0);
});

test('prompts and reads that are under way stay with their account when the user switches', async () => {
  const { control } = app.cloud;
  for (const { bot, send } of ways) {
    await control.setFault({ call: send, times: 1, does: { kind: 'hold-reply' } });
    await app.chat.botRow(bot).click();
    await app.page.getByRole('main', { name: bot }).waitFor();
    await app.chat.send(`Secret one for ${bot}`);
    await app.chat.send(`Secret two for ${bot}`);
  }
  await control.setFault({ call: 'openAgentTail', times: 1, does: { kind: 'hold-reply' } });
  await app.chat.botRow('Box Bot').click();
  await app.chat.chooseInAccountMenu('Add account');
  await app.allowNextLogin('bob@example.test');
  await app.chat.account('Bob').waitFor();
  await control.clearFaults();
  for (const { bot } of ways) {
    await app.chat.botRow(bot).click();
    await app.page.getByRole('main', { name: bot }).waitFor();
    await app.chat.send(`Bob greets ${bot}`);
    await expectOneTurn(bot, `Bob greets ${bot}`);
    expect(await app.page.locator('body').textContent()).not.toContain('Secret');
  }

  await app.chat.chooseInAccountMenu('Ada Lovelace');
  await app.chat.account('Ada Lovelace').waitFor();
  for (const { bot } of ways) {
    await app.chat.botRow(bot).click();
    for (const nth of ['one', 'two']) await expectOneTurn(bot, `Secret ${nth} for ${bot}`);
  }
  const tellers = (await control.calls()).flatMap(
    ({ account, body }) => (JSON.stringify(body)?.includes('Secret ') && account) || [],
  );
  expect(new Set(tellers)).toEqual(new Set(['ada.lovelace@example.test']));
});

test('a prompt doesn’t look sent while the host hasn’t stored it', async () => {
  const host = app.family().find(({ command }) => /boot\.js/.test(command))!;
  await app.chat.field.fill('Not stored');
  process.kill(host.id, 'SIGSTOP');
  try {
    await app.chat.field.press('Enter');
    const words = app.page.locator('.tamb-message-prose', { hasText: 'Not stored' });
    expect(await words.evaluate((element) => getComputedStyle(element).opacity)).not.toBe('1');
  } finally {
    process.kill(host.id, 'SIGCONT');
  }
  await expectOneTurn('Server Bot', 'Not stored');
});
