import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { COMPUTER_ID_HEADER, localExecPaths } from '../src/contracts/daemon/gatewayConnection.ts';
import { gatewayHeaders } from '../src/contracts/coordinator/gatewayWire.ts';
import { readListFile } from '../src/foundation/local-tools/approvals.ts';
import { openTestApp } from '../src/local-cloud/testing/testApp.ts';
import { AccountMethods, PrivacyMode } from '../src/proto/duzaziru/v1/account_pb.js';
import { UserComputerMethods } from '../src/proto/duzaziru/v1/user_computer_pb.js';
import { journey } from './harness/journey.ts';
import { requestCards } from './harness/requestCards.ts';
import { until } from './harness/until.ts';

const app = journey({ world: {}, signedIn: true, hasDaemon: true, env: { SHELL: '/bin/bash' } });

const daemons = () => app.family().filter(({ command }) => command.includes('local-exec-daemon.js'));
const inRoot = (name: string) => join(app.installation.computerRoot, name);
const read = (name: string) => (existsSync(inRoot(name)) ? readFileSync(inRoot(name), 'utf8') : null);
const { log, button, press } = requestCards(app);
const said = (text: string | RegExp) => log().getByText(text).last().waitFor();

const when = (what: string, holds: () => boolean) => until(what, () => holds() || undefined);

async function allow(prompt: string, answer = 'Allow once') {
  await app.chat.send(prompt);
  await press(answer);
}

/** Another computer of the account, which would do anything without asking. Returns a way to list what it was asked. */
async function openOtherComputer() {
  const { client, ensureBox } = await openTestApp(app.cloud);
  const backend = client('OrvoBotService', UserComputerMethods);
  const machineId = 'other';
  const { credential } = await backend.issueOrvoBotUserComputerCredential({ machineId });
  const identity = { machineId, credential };
  const hello = { label: 'Studio', standing: 'always' };
  const watch = backend.watchOrvoBotUserComputerRequests({ ...identity, hello, presenceToken: 'other' });
  await watch[Symbol.asyncIterator]().next();

  const { gatewayUrl, gatewayToken, gatewayPortToken } = await ensureBox();
  const socket = new WebSocket(`${gatewayUrl}${localExecPaths.socket}`, {
    headers: {
      authorization: `Bearer ${gatewayToken}`,
      [gatewayHeaders.portToken]: gatewayPortToken,
      [COMPUTER_ID_HEADER]: machineId,
    },
  });
  const heard: string[] = [];
  socket.on('message', (frame: Buffer) => heard.push(frame.toString()));
  await until('the box', () => heard[0]);
  return async () => {
    const { requests } = await backend.pollOrvoBotUserComputerRequests({ ...identity, limit: 10 });
    return [...heard.slice(1), ...requests];
  };
}
let askedOfOther: Awaited<ReturnType<typeof openOtherComputer>>;

test('a Bot can list a folder once the user allows it', async () => {
  writeFileSync(
    inRoot('.bash_profile'),
    'touch ~/starting; until [ -e ~/go -o ! -d ~ ]; do sleep 0.05; done',
  );
  askedOfOther = await openOtherComputer();
  await app.chat.botRow('Server Bot').click();
  await allow('look');
  await said('.bash_profile');
});

// Must run before any other command: the daemon has yet to read the start-up file, which waits until the approval is
// gone.
test('a command whose approval is retired while the shell starts doesn’t run', async () => {
  const retirements = join(app.dataFolder, 'local-tool-retirements.json');
  const retiredCount = () => (existsSync(retirements) ? readListFile(retirements, 'retiredIds').length : 0);
  await app.cloud.control.setHabits({ computer: { retiresApprovals: 'later' } });
  await allow('run touch retired');
  await when('the shell', () => read('starting') !== null);
  await app.cloud.control.setHabits({ computer: { retiresApprovals: 'now' } });
  await when('the retirement', () => retiredCount() === 2);
  writeFileSync(inRoot('go'), '');
  await said(/That didn’t work/);
  expect(read('retired')).toBeNull();
});

for (const bot of ['Box Bot', 'Server Bot']) {
  const file = `${bot.split(' ')[0]}.txt`;

  test(`${bot}: a command waits for approval, then runs once, even if acknowledgements are lost`, async () => {
    await app.chat.botRow(bot).click();
    await app.cloud.control.setHabits({ computer: { lostAcknowledgements: 0 } });
    await app.chat.send(`run echo ran >> ${file}; echo $((6 * 7))th`);
    await button('Allow once').waitFor();
    expect(read(file)).toBeNull();

    await app.cloud.control.setHabits({ computer: { lostAcknowledgements: 20 } });
    await press('Allow once');
    await said('42th');
    await allow(`look ${file}`);
    await said('It has 4 bytes.');
    expect(read(file)).toBe('ran\n');
  });

  test(`${bot}: a file is written only when that is allowed`, async () => {
    await allow(`put no-${file}`, 'Deny');
    await said('I left it alone');
    await allow(`put yes-${file}`);
    await said('It’s written.');
    expect([read(`no-${file}`), read(`yes-${file}`)]).toEqual([null, `Greetings from ${bot}.\n`]);
  });
}

test('a confined command can write only in its own folder', async () => {
  const outside = join(app.dataFolder, 'outside');
  await allow(`run confined touch inside ${outside}; echo $((1 + 1))nd`);
  await said('2nd');
  expect([read('inside'), existsSync(outside)]).toEqual(['', false]);
});

test('a command doesn’t run if its folder is missing or is reached through a symlink', async () => {
  mkdirSync(inRoot('work'));
  writeFileSync(inRoot('letter'), '');
  await allow('run in gone: rm -rf let*');
  await said(/working folder doesn't exist/);
  await allow('run confined in work: ln -s .. out; echo $((1 + 2))rd');
  await said('3rd');
  await allow('run confined in work/out: rm letter');
  await said(/through a symlink/);
  expect(read('letter')).toBe('');
});

test('a Bot’s requests go only to the computer that the user is working on', async () =>
  expect(await askedOfOther()).toEqual([]));

test('signing out ends the daemon and its commands, and leaves none of its files', async () => {
  await allow('run touch always', 'Always allow');
  await when('the file', () => read('always') !== null);
  await app.chat.send('run echo $$ > unasked; sleep 600');
  const shell = await until('the command', () => Number(read('unasked')) || undefined);
  const stateFolder = join(app.dataFolder, 'data-root');
  expect(readFileSync(join(stateFolder, 'local-exec-daemon-credential.json'), 'utf8')).toMatch(/^aesgcm:/);

  await app.chat.chooseInAccountMenu('Sign out');
  const left = () => readdirSync(stateFolder).filter((name) => /^local-exec-daemon.*\.json$/.test(name));
  await when(
    'the end',
    () => daemons().length === 0 && left().length === 0 && !existsSync(`/proc/${shell}/cwd`),
  );
  const logs = readFileSync(join(stateFolder, 'local-exec-daemon.log'), 'utf8') + app.installation.log.text();
  expect(logs).not.toMatch(/echo ran|42th|sleep 600/);
});

test('"Always allow" in one account doesn’t apply to another', async () => {
  const email = 'grace.hopper@example.test';
  const { client } = await openTestApp(app.cloud, { email });
  const { NO_STORAGE: privacyMode } = PrivacyMode;
  await client('DashboardService', AccountMethods).setUserPrivacyMode({ privacyMode });
  await app.installation.signIn(app.process, email);
  await app.chat.botRow('Server Bot').click();
  await app.chat.send('run touch other');
  await button('Allow once').waitFor();
  expect(read('other')).toBeNull();
  // This account keeps no list of computers, which would tell the app that its own is meant.
  await press('Allow once');
  await when('the file', () => read('other') !== null);
});

test('a user who chose "always" is asked again once the team requires asking', async () => {
  await app.chat.chooseInAccountMenu('Sign out');
  await app.cloud.control.setHabits({ computer: { permissionCeiling: 'ask' } });
  await app.cloud.control.setTeams({ teams: [{ id: 7, name: 'Harbour Studio' }] });
  await app.installation.signIn(app.process);
  const settings = join(app.dataFolder, 'settings.json');
  await when('the ceiling', () =>
    /"localToolPermissionCeiling": *"ask"/.test(readFileSync(settings, 'utf8')),
  );
  expect(readFileSync(settings, 'utf8')).toMatch(/"localToolPermission": *"always"/);
  await app.chat.botRow('Server Bot').click();
  await app.chat.send('run touch limited');
  await button('Allow once').waitFor();
  expect(read('limited')).toBeNull();
});
