import { randomUUID } from 'node:crypto';
import type { Approval } from '../../card-formats/approval.ts';
import { HOUR_MS } from '../../foundation/timing/durations.ts';
import type { Script, Turn } from '../scripted-bot/turn.ts';
import { targetedFieldOf } from './targetedAsks.ts';

type Wanted = Omit<Approval, 'requestId' | 'status'>;

const shell = (summary: string, command: string, rule: string): Wanted => ({
  surface: 'shell',
  summary,
  command,
  proposedRule: { text: rule },
});

const LISTING_RULE = 'Listing the files in a folder';
const LISTING = shell('List what is in the Documents folder.', 'ls ~/Documents', LISTING_RULE);
const STACK = [
  shell('Fetch the newest changes.', 'git pull --ff-only', 'Pulling from a Git remote'),
  shell('Install the project’s packages.', 'npm ci', 'Installing packages from a lock file'),
  {
    ...shell('Remove the old build.', 'rm -r build', 'Removing build folders'),
    cautionNote: 'This can’t be undone.',
  },
];

const callee = { kind: 'business', displayName: 'Casa do Largo', number: '+14155550132' };

const BOOKING_FORM = {
  type: 'object',
  required: ['email', 'guests'],
  properties: {
    email: { type: 'string', format: 'email', title: 'Email', description: 'Where the confirmation goes' },
    guests: { type: 'integer', title: 'Guests', minimum: 1, maximum: 8, default: 2 },
    seating: { type: 'string', title: 'Seating', enum: ['in', 'out'], enumNames: ['Indoors', 'Terrace'] },
    diets: { type: 'array', title: 'Diets', maxItems: 2, items: { enum: ['Vegan', 'No gluten', 'No nuts'] } },
    remind: { type: 'boolean', title: 'Remind me the day before' },
  },
};

const samplesAt = (nowMs: number): Record<string, Wanted | undefined> => ({
  replace: {
    ...LISTING,
    proposedRule: { text: 'Listing or counting the files in a folder', replaces: LISTING_RULE },
  },
  hostile: shell('Say hello.', `echo hello${'\n'.repeat(40)}rm -r ~ #\u202Eolleh`, 'Saying hello\u200B'),
  tool: {
    surface: 'mcp',
    toolAction: { serverName: 'Almanac', action: 'delete' },
    reason: 'Deleting always asks first.',
    askingRules: [{ text: 'Delete anything from a calendar', source: 'user' }],
    details: [{ label: 'Calendar', value: 'Harbour tides 2024' }],
  },
  elicit: {
    surface: 'mcp',
    summary: 'The restaurant needs a few details for the booking.',
    mcpElicitation: { requestedSchema: BOOKING_FORM },
  },
  call: {
    summary: 'Ask for a table for two on Friday at seven.',
    summaryCopy: { kind: 'phone_call', params: { callee } },
  },
  context: {
    summaryCopy: {
      kind: 'phone_call_context',
      params: { callee, context: 'The booking is for Ada. One guest can’t eat nuts.' },
    },
  },
  terms: {
    summaryCopy: {
      kind: 'phone_call_terms',
      params: { callee, terms: ['A deposit of $20 a guest', 'No refund on the day itself'] },
    },
  },
  meeting: {
    summaryCopy: {
      kind: 'unrequested_meeting',
      params: {
        meeting: 'Harbour planning',
        site: 'meet.example',
        meetingId: 'hbr-plan-42',
        schedule: { kind: 'once', replaces: false, atMs: nowMs + 2 * HOUR_MS },
      },
    },
  },
});

/** Gives the status, or what the user edited. */
export function askFor(turn: Turn, type: string, wanted: Wanted) {
  const approval = { ...wanted, requestId: randomUUID() };
  return turn.ask({
    message: { type, approval: { ...approval, status: 'pending' } },
    entry: targetedFieldOf(turn),
    reason: wanted.summary ?? 'Waits for your consent',
    skipped: { message: { type, approval: { ...approval, status: 'expired' } } },
  });
}

export const approve: Script = async (turn) => {
  const samples = samplesAt(turn.prompt.entry.timestampMs ?? 0);
  const wanted = turn.rest === 'stack' ? STACK : [samples[turn.rest] ?? LISTING];
  const answers = await Promise.all(wanted.map((one) => askFor(turn, 'auto-review-approval', one)));
  const [answer] = answers;
  if (answer === undefined || answers.includes(undefined)) return;
  if (answers.length > 1) await turn.say(`That was: ${answers.join(', ')}.`);
  else if (answer === 'denied') await turn.say('All right, I left it alone.');
  else {
    const isCommand = !['approved', 'always'].includes(answer) && turn.rest !== 'elicit';
    await turn.say(isCommand ? `I went ahead with \`${answer}\`.` : 'That’s done.');
  }
};

export const consent: Script = async (turn) => {
  const answer = await askFor(turn, 'meeting-join-consent', {});
  if (answer !== undefined) await turn.say(answer === 'denied' ? 'I’ll stay out of it.' : 'I’m joining now.');
};
