import { randomUUID } from 'node:crypto';
import { type LocalToolAction, localToolActionStanding } from '../../foundation/local-tools/actions.ts';
import { PERMISSION_REFUSAL } from '../../foundation/local-tools/decideUse.ts';
import { pushedSettingsOf } from '../box/hostCommands.ts';
import type { Script, Turn } from '../scripted-bot/turn.ts';

const friend = {
  recipientName: 'Gwyn Parry',
  standingGrant: { kind: 'offered', recipient: '+15555550123' },
};

interface Ask extends Record<string, unknown> {
  action: LocalToolAction;
  machineId?: string;
}

const run: Ask = { action: 'run-command', target: 'ls -la' };

/** Requests by the word after `tool`. */
const asks: Record<string, Ask> = {
  run,
  read: { action: 'list-directory', target: '~/Documents/Taxes' },
  write: { action: 'write-file', target: '~/Documents/notes.txt', description: 'Save the packing list.' },
  app: {
    action: 'use-app',
    target: 'com.example.Sketchbook',
    recipientName: 'Sketchbook',
    standingGrant: { kind: 'offered', recipient: 'com.example.Sketchbook' },
  },
  text: { action: 'send-imessage', target: '+15555550123\nCould you come on Friday instead?', ...friend },
  mail: { action: 'send-mail', target: 'rhys@example.test' },
  phone: {
    action: 'run-phone-tool',
    target: 'steps',
    title: 'Read today’s steps',
    description: 'To plan the walk.',
  },
  elsewhere: {
    action: 'read-file',
    target: '~/plan.md',
    machineId: 'the-studio-mac',
    machineLabel: 'Studio Mac',
  },
  team: {
    action: 'run-command',
    target: 'make clean',
    standingGrant: { kind: 'unavailable', reason: 'team-policy' },
  },
  hostile: {
    action: 'run-command',
    description: 'Only lists a folder',
    target: `ls\u200B ~/\u202Etxt.hs\r\u001B[2K${' '.repeat(300)}; echo one\necho two${'\n'.repeat(200)}echo hidden`,
  },
};

/** What the user has chosen for all that Bots do on the computer. */
function permissionFor({ account, prompt }: Turn, { action, machineId = prompt.machineId }: Ask) {
  if (machineId === undefined || action === 'run-phone-tool') return 'ask';
  const permission = pushedSettingsOf(account).localToolPermissionByMachineId[machineId];
  return permission === 'never' || localToolActionStanding(action) === 'global' ? permission : 'ask';
}

export const tool: Script = async (turn) => {
  const wanted = asks[turn.rest] ?? run;
  const permission = permissionFor(turn, wanted);
  if (permission === 'never') return turn.say(`That didn’t work. ${PERMISSION_REFUSAL}`);
  if (permission === 'always') return turn.say('That’s done.');
  const message = (status: string) => ({
    type: 'local-tool-permission',
    ask: { requestId, status, ...wanted },
  });
  const requestId = randomUUID();
  const answer = await turn.ask({
    message: message('pending'),
    reason: 'Asks to use your computer',
    skipped: { message: message('expired') },
  });
  if (answer === undefined) return;
  await turn.say(
    answer === 'approved' || answer === 'always' ? 'That’s done.' : 'All right, I left it alone.',
  );
};
