import type { Locator } from 'playwright-core';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { PLACES } from '../src/local-cloud/screen/places.ts';
import { botIds } from '../src/local-cloud/world/setup/startingIds.ts';
import { accessibilityFaults } from './harness/accessibilityFaults.ts';
import { chatWindow } from './harness/chatWindow.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';
import { realInput } from './harness/realInput.ts';
import { pressAsItMoves, requestCards } from './harness/requestCards.ts';

const app = journey({ world: 'everyday', signedIn: true, hasWindowManager: true });

const { press } = requestCards(app);
const dialog = (name: string) => app.page.getByRole('dialog', { name });
const chatWith = (name: string) => app.page.getByRole('main', { name }).waitFor();
const gone = { state: 'detached' } as const;

/** As the system does it: by starting the app a second time. */
async function followLink(path: string) {
  const second = await app.installation.launch(`orvobot://app/v1/${path}`);
  await second.exit;
}

test('the palette finds a Bot and a setting, by keyboard alone', async () => {
  await app.chat.field.waitFor();
  await app.chat.search('lang');
  await app.chat.found(/General Language Action/).waitFor();
  expect(await accessibilityFaults(app.page)).toEqual([]);
  await app.page.keyboard.press('Enter');
  await dialog('Settings').waitFor();

  await app.chat.search('MÄRL');
  await app.page.keyboard.press('Enter');
  await dialog('Settings').waitFor(gone);
  await chatWith('Marlow');
  await app.chat.field.and(app.page.locator(':focus')).waitFor();
});

test('links open their places in the app, and a malformed one opens nothing', async () => {
  await app.chat.botRow('Marlow').focus();
  await followLink('settings?id=language');
  await dialog('Settings').waitFor();
  await followLink(`prompt?id=${botIds.wren}&text=Sum%20it%20up`);
  await dialog('Settings').waitFor(gone);
  await chatWith('Wren');
  await expect.poll(app.chat.draft).toBe('Sum it up');
  // Any web page may have sent it, and the user may still be typing.
  await app.page.keyboard.type(' the password\n');
  await chatWith('Wren');
  expect(await app.chat.draft()).toBe('Sum it up');
  // Once the user has seen the prompt and pressed something here, they can type again.
  await expect
    .poll(async () => {
      await app.page.getByRole('log').click();
      await app.page.keyboard.type('!');
      return app.chat.draft();
    })
    .toBe('Sum it up!');

  await followLink('agent?id=..');
  await followLink('agent?id=nobody');
  await press(
    app.page.getByRole('alertdialog', { name: 'Couldn’t find this Bot' }).getByRole('button').last(),
  );
  await chatWith('Wren');

  await app.chat.botRow('Pip').click();
  await followLink(`prompt?id=${botIds.wren}&text=Another`);
  await chatWith('Wren');
  expect(await app.chat.draft()).toBe('Sum it up!');

  await followLink('create-team-bot');
  await press(app.page.getByRole('alertdialog').getByRole('button', { name: 'Make Team Bot' }));
  await chatWith('New team bot');
  // Nobody has set it up yet.
  await app.page.getByRole('button', { name: 'Private: who can use New team bot' }).click();
  const sharing = dialog('Share New team bot');
  await sharing.getByText('General access').waitFor();
  expect(await sharing.getByRole('button', { name: /link/ }).count()).toBe(0);
  await app.page.keyboard.press('Escape');
});

test('keys typed right after a link has filled in a prompt are ignored, in a chat’s own window too', async () => {
  const [popout] = await Promise.all([
    app.page.context().waitForEvent('page'),
    askHost(app.page, 'openChatPopout', { agentId: botIds.marlow, at: null }),
  ]);
  const there = chatWindow(popout);
  await there.field.click();
  await followLink(`prompt?id=${botIds.marlow}&text=Pay%20it`);
  await expect.poll(there.draft).toBe('Pay it');
  await popout.keyboard.type(' now\n');
  expect(await there.draft()).toBe('Pay it');
  await popout.close();
  // The next keys and clicks go to the window in front.
  await expect.poll(realInput(app).activeWindowTitle).toBe('Orvo Bot');
});

// The keys' places on the keyboard: 45 is K, 59 the comma, 61 the US slash, 16 and 10 the digits 7 and 1.
test.each([
  { layout: 'us', help: 'ctrl+61' },
  { layout: 'de', help: 'ctrl+shift+16' },
  { layout: 'ru', help: 'ctrl+61' },
])('shortcuts work with the keyboard layout $layout', async ({ layout, help }) => {
  const input = realInput(app);
  await input.useLayout(layout);
  await input.click(app.chat.field, 'left');
  for (const [keys, name] of [
    ['ctrl+45', 'Search and commands'],
    ['ctrl+59', 'Settings'],
    [help, 'Keyboard shortcuts'],
  ] as const) {
    await input.press(keys);
    await dialog(name).waitFor();
    await input.press('Escape');
    await dialog(name).waitFor(gone);
  }

  const rowName = (index: number) =>
    app.page.locator('[data-agent-id] .tamb-agent-item__name bdi').nth(index).innerText();
  for (const [keys, index] of [
    ['ctrl+10', 0],
    ['alt+Down', 1],
    ['ctrl+Tab', 2],
    ['alt+Up', 1],
  ] as const) {
    await input.press(keys);
    await chatWith(await rowName(index));
  }
});

/** Presses Tab until the focus is there. */
async function tabTo(target: Locator) {
  await target.waitFor();
  for (let presses = 0; presses < 60; presses++) {
    if (await target.evaluate((element) => element === document.activeElement)) return;
    await app.page.keyboard.press('Tab');
  }
  throw new Error(`Tab doesn't lead to ${await target.ariaSnapshot()}`);
}

/** Types the text, pressing Tab for each tab character. */
async function type(keys: string) {
  for (const key of keys) await (key === '\t' ? app.page.keyboard.press('Tab') : app.page.keyboard.type(key));
}

async function openNewChat() {
  await app.page.keyboard.press('Control+n');
  await app.page.getByRole('combobox', { name: 'To:' }).and(app.page.locator(':focus')).waitFor();
}

test('a teammate’s Bot is found in a new chat, answers, and joins the sidebar', async () => {
  await app.chat.field.waitFor();
  await openNewChat();
  await expect.poll(() => accessibilityFaults(app.page)).toEqual([]);
  await type('ledg\t\tWho has paid @Ot');
  await app.page.getByRole('listbox', { name: 'Mention suggestions' }).waitFor();
  // It closes the suggestions, and not the new chat with them.
  await app.page.keyboard.press('Escape');
  await type('is?\n');
  await app.chat.said('Ledger', 'a scripted stand-in').waitFor();
  await app.chat.botRow('Ledger').waitFor();
});

test('the user can take over a Bot’s computer, click and type in it, and hand it back', async () => {
  const { page, cloud } = app;
  const screen = () => cloud.control.readScreen({});
  await app.chat.botRow('Pip').click();
  await chatWith('Pip');
  await app.chat.send('handoff');
  await page.getByRole('button', { name: 'Take over' }).click();
  const computer = dialog('Pip’s computer');
  await computer.getByText('Shift+Esc').waitFor();
  // Until the screen is painted, it takes neither clicks nor keys.
  await computer.locator('.tamb-computer-screen[data-has-control]').waitFor();

  const frame = (await computer.locator('iframe').boundingBox())!;
  const scale = frame.width / PLACES.screen.width;
  const [x, y] = [frame.x + (PLACES.email.x + 20) * scale, frame.y + (PLACES.email.y + 20) * scale];
  // The browser routes presses there a frame late. A user who sees no caret in the field clicks again.
  await expect.poll(() => page.mouse.click(x, y).then(screen)).toContain('|');
  await page.keyboard.type('ada@example.test');
  await expect.poll(screen).toContain('ada@example.test|');
  // The app notices a silent connection when the user types.
  await cloud.control.disturbScreens({ kind: 'freeze' });
  await expect
    .poll(() => page.keyboard.type('!').then(screen))
    .toContainEqual(expect.stringMatching(/^ada@example\.test!/));

  const handBack = computer.getByRole('button', { name: 'Hand back to Pip' });
  // The button appears with the Bot's request, maybe just where the user is about to press.
  await pressAsItMoves(handBack);
  // Shift+Escape only moves the focus to the button, which has to be pressed to hand back.
  for (let presses = 0; presses < 2; presses += 1) {
    await page.keyboard.press('Shift+Escape');
    await handBack.and(page.locator(':focus')).waitFor();
  }
  await page.keyboard.press('Enter');
  await computer.waitFor(gone);
  await app.chat.said('Pip', 'I have the computer again').waitFor();

  // From another Bot, going back doesn't reopen the computer.
  await app.chat.botRow('Juniper').click();
  await chatWith('Juniper');
  await page.keyboard.press('Control+[');
  await page.waitForTimeout(500);
  expect(await page.getByRole('dialog').count()).toBe(0);
});

test('a Server Bot’s details show its screen, from which it can be taught a task', async () => {
  const button = (name: string) => app.page.getByRole('button', { name, exact: true }).last();
  await app.chat.botRow('Juniper').click();
  await button('Details of Juniper').click();
  await button('Open Juniper’s computer').waitFor();
  await button('Details of Juniper').click();
  await app.cloud.control.setReachable({ isReachable: false });
  await button('Details of Juniper').click();
  // Its page is gone, and comes back by itself.
  await app.page.getByText('Couldn’t reach the screen').waitFor();
  await app.cloud.control.setReachable({ isReachable: true });
  await button('Open Juniper’s computer').click();
  await press(button('Teach a task'));
  await button('Finish recording').click();
  await dialog('Juniper’s computer').waitFor(gone);
  await app.chat.said('You', 'Learn it from the recording').waitFor();
  await app.chat.said('You', 'Screen recording').waitFor();
  await app.page.locator('.tamb-screen-preview[data-state=live]:not(:has(.tamb-vnc-connecting))').waitFor();

  // The preview's connection moves to the large screen, and comes back.
  const screen = await app.page.locator('.tamb-screen-preview iframe').elementHandle();
  const isIn = (place: string) =>
    expect.poll(() => screen!.evaluate((frame, around) => frame.closest(around) !== null, place)).toBe(true);
  await button('Open Juniper’s computer').click();
  await isIn('.tamb-computer-overlay');
  await button('Close').click();
  await isIn('.tamb-screen-preview');
  await button('Details of Juniper').click();
});

test('the box can be reset from the settings, also after a reset that failed', async () => {
  const button = (name: string) => app.page.getByRole('button', { name, exact: true });
  await app.cloud.control.setHabits({ rebuildOutcome: 'hangs' });
  await app.chat.search('reset computer');
  await app.chat.found(/Reset computer/).click();
  await app.page.getByText('An update is ready').waitFor();
  await button('Reset…').click();
  await button('Reset computer').click();
  await dialog('Resetting your Bots’ computer').getByRole('progressbar').first().waitFor();

  await app.cloud.control.setHabits({ rebuildOutcome: 'fails' });
  await button('Reset again').waitFor();
  await app.cloud.control.setHabits({ rebuildOutcome: 'done', rebuildStepMs: 100 });
  await press(button('Reset again'));
  await dialog('Settings').getByText('The computer is up to date').waitFor();
  await button('Close settings').click();
});

test('the network debugger names what can’t be reached', async () => {
  const { control } = app.cloud;
  await control.setFault({ call: '/v1/health', does: { kind: 'answer', status: 502 } });
  await app.chat.search('network');
  await app.chat.found(/Connection/).click();
  await app.page.getByRole('button', { name: 'Network Debugger' }).click();
  await dialog('Your Bots’ computer can’t be reached').getByText('Answers with an error').waitFor();

  await control.clearFaults();
  await app.page.getByRole('button', { name: 'Check again' }).click();
  await dialog('You’re connected').getByText('Can be watched').waitFor();
  await app.page.keyboard.press('Escape');
  await app.page.getByRole('button', { name: 'Close settings' }).click();
});

/** Goes through the setup, where the first Bot can't be created at once. */
async function walkToFirstBot() {
  const { page, cloud } = app;
  const step = (title: string) => page.getByRole('heading', { name: title, level: 1 }).waitFor();
  const leaveBy = async (label: string) => {
    const button = page.getByRole('button', { name: label, exact: true });
    await tabTo(button);
    await button.press('Enter');
  };
  await step('Hello, I’m Orvo');
  expect(await accessibilityFaults(page)).toEqual([]);
  await leaveBy('Next');
  await step('I have a computer of my own');
  await leaveBy('Next');
  await step('One Bot for each job');
  await leaveBy('Next');
  await page.getByRole('radio', { name: 'Design' }).and(page.locator(':focus')).waitFor();
  await page.keyboard.press('ArrowRight');
  await page.getByRole('radio', { name: 'Engineering', checked: true }).waitFor();
  expect(await accessibilityFaults(page)).toEqual([]);
  await leaveBy('Next');
  await step('What can Orvo look at?');
  await leaveBy('Maybe later');
  await step('How did you hear about us?');
  const does = { kind: 'answer', status: 503 } as const;
  await cloud.control.setFault({ call: 'CreateOrvoBotAgentFromTemplate', times: 3, does });
  await leaveBy('Skip');
  await leaveBy('Try again');
  await app.chat.said('Orvo', 'What shall we begin with?').waitFor();
  await app.chat.field.and(page.locator(':focus')).waitFor();
}

test('by keyboard alone, a new account gets to a Bot, a group chat, a sent photo and a new avatar', async () => {
  const { page } = app;
  const { keyboard } = page;
  await app.cloud.control.setHabits({ newAccounts: { bots: 0 } });
  await app.chat.chooseInAccountMenu('Add account');
  await app.allowNextLogin('bob@example.test');
  await walkToFirstBot();
  await app.chat.account('Bob').waitFor();

  await openNewChat();
  await keyboard.type('Fern\n');
  await app.chat.said('Fern', 'What shall we begin with?').waitFor();

  await openNewChat();
  await type('fe\tMoss\t\tHello, you two\n');
  await chatWith('Fern and Moss');
  await app.chat.said('You', 'Hello, you two').waitFor();

  const chooser = page.waitForEvent('filechooser');
  await tabTo(page.getByRole('button', { name: 'Add files' }));
  await keyboard.press('Enter');
  const photo = sharp({ create: { width: 80, height: 40, channels: 3, background: 'teal' } }).jpeg();
  await (await chooser).setFiles({
    name: 'fern.jpg',
    mimeType: 'image/jpeg',
    buffer: await photo.toBuffer(),
  });
  await page.getByRole('listitem', { name: 'fern.jpg' }).locator('img').waitFor();
  await app.chat.field.and(page.locator(':focus')).press('Enter');
  await page.getByRole('log').getByRole('button', { name: 'Open fern.jpg' }).waitFor();
  await page.locator('[data-send="in-flight"]').first().waitFor(gone);
  expect(await page.getByRole('listitem', { name: 'fern.jpg' }).count()).toBe(0);

  await app.chat.search('members');
  await keyboard.press('Enter');
  const members = page.getByRole('region', { name: 'Members' });
  await members.and(page.locator(':focus')).getByText('Moss').first().waitFor();
  // The first rows are still fading in, and too pale until they have.
  await expect.poll(() => accessibilityFaults(page)).toEqual([]);

  await keyboard.press('Shift+Tab');
  await keyboard.press('Enter');
  const editor = dialog('Edit avatar');
  await tabTo(editor.getByLabel('Or describe a picture'));
  await keyboard.type('A fern\n');
  await editor.getByRole('slider', { name: 'Zoom' }).waitFor();
  await tabTo(editor.getByRole('button', { name: 'Save' }));
  await keyboard.press('Enter');
  await editor.waitFor(gone);
  await page.getByRole('button', { name: 'Change avatar' }).locator('img[src^="data:image/png"]').waitFor();
});
