import { clamp } from '../../foundation/clamp.ts';
import type { CloudParts } from '../parts.ts';
import { pictureAddressAt } from '../pictures/pictures.ts';
import { paintScenery } from '../scripted-bot/sample-files/scenery.ts';
import type { Script, Turn } from '../scripted-bot/turn.ts';
import { type AppOutcome, appsOf, secretsOf } from './apps.ts';
import { PUBLISHED_PATH } from './publishedShop.ts';
import { boxPathOf } from './runMethods.ts';
import { type KeptRun, type RunPlan, runsOf } from './runs.ts';

const JOBS: readonly { name: string; plan: RunPlan }[] = [
  { name: 'Show what is in stock on the order page', plan: 'works' },
  { name: 'Load the poster pages faster', plan: 'finishes' },
  { name: 'Move the newsletter to the new form', plan: 'fails' },
  { name: 'Fix the price of framed prints', plan: 'merged' },
  { name: 'Try a darker header', plan: 'expired' },
];

const OUTCOMES: Record<string, AppOutcome> = { refused: 'refused', blocked: 'blocked', fails: 'fails' };
const APEX = 'apps.mivren.example';
const SHOP_DIR = 'shop';
const SECRETS = [
  { name: 'MAIL_KEY', description: 'Sends the order confirmations' },
  { name: 'PAYMENT_KEY', description: 'Takes payments' },
];

function start(turn: Turn, job: Pick<KeptRun, 'name' | 'plan'> & Partial<KeptRun>): KeptRun {
  const run = runsOf(turn.account).start(job, turn.now());
  const { speaker, prompt, transcript } = turn;
  transcript.append({
    kind: 'send-message',
    ...(speaker.id !== prompt.agentId && { author: speaker }),
    message: { type: 'mivren-agent', bcId: run.bcId, title: run.name },
  });
  return run;
}

async function leaveArtifacts({ account }: Turn, run: KeptRun): Promise<void> {
  const pictures = await Promise.all(
    [0.2, 0.5, 0.8].map((daytime) => paintScenery({ width: 1200, height: 800, daytime })),
  );
  const files = [
    ...pictures.map((bytes, index): [string, Uint8Array] => [`/artifacts/page-${index + 1}.jpg`, bytes]),
    ['/artifacts/before-and-after.txt', Buffer.from('Before: 4.1 seconds\nAfter: 0.9 seconds\n')] as const,
  ];
  for (const [path, bytes] of files) {
    account.files.putInBox(boxPathOf(run, path), bytes);
    run.artifacts.push(path);
  }
}

/** A run that builds a shop, and proposes to publish it. */
async function launchApp(turn: Turn, { websiteUrl }: Pick<CloudParts, 'websiteUrl'>, word: string) {
  await turn.say('The shop is ready to go online. Only your team will be able to open it.', { pieces: 8 });
  const { bcId } = start(turn, { name: 'Build a shop for the prints', plan: 'finishes' });
  const slug = 'kessler-prints';
  appsOf(turn.account, turn.now()).propose(
    {
      bcId,
      slug,
      apex: APEX,
      url: `${websiteUrl()}${PUBLISHED_PATH}?app=${slug}`,
      visibility: 'team',
      projectDir: SHOP_DIR,
      declaresDatabase: true,
      previewImageUrl: pictureAddressAt(websiteUrl())('landscape', 'kessler-prints'),
    },
    OUTCOMES[word] ?? 'published',
  );
}

async function askForSecrets(turn: Turn) {
  await turn.say('The shop needs two keys before it can take orders.', { pieces: 8 });
  const { bcId } = start(turn, { name: 'Build a shop for the prints', plan: 'finishes' });
  const projectDir = SHOP_DIR;
  secretsOf(turn.account, { bcId, projectDir }).push(...SECRETS.map((secret) => ({ ...secret })));
  turn.transcript.append({
    kind: 'send-message',
    message: { type: 'app-secrets-request', bcId, projectDir, appName: 'kessler-prints', secrets: SECRETS },
  });
}

/** The conversation shows a run that wasn't started by any message in it. */
function launchAside(turn: Turn) {
  const { bcId, name } = runsOf(turn.account).start(
    { name: 'Sort the picture archive', plan: 'finishes' },
    turn.now(),
  );
  turn.transcript.append({ kind: 'event', event: { type: 'cloud-agent-launched', bcId, title: name } });
}

/** The Bot and the run write to each other. */
async function talk(turn: Turn) {
  const { transcript, speaker } = turn;
  const run = runsOf(turn.account).start(
    { name: 'Load the poster pages faster', plan: 'finishes' },
    turn.now(),
  );
  const peer = { id: run.bcId, name: run.name, kind: 'cloud-agent' };
  await leaveArtifacts(turn, run);
  const question = 'How fast are the pages now?';
  run.talk.push({ from: 'bot', text: question });
  transcript.append({ kind: 'message', role: 'assistant', toAgent: peer, content: question });
  await turn.wait(600);
  const answer = `From 4.1 to 0.9 seconds. See ${run.artifacts.slice(0, 2).join(' and ')}.`;
  run.talk.push({ from: 'run', text: answer });
  const url = boxPathOf(run, run.artifacts[2] ?? '');
  const images = [{ url, alt: 'A poster page', width: 1200, height: 800 }];
  transcript.append({ kind: 'message', role: 'user', fromAgent: peer, content: answer, images });
  await turn.say(`${speaker.name} here: the poster pages load in under a second now.`, { pieces: 8 });
}

/** "launch 3" starts so many runs. */
export const launchScript =
  (parts: Pick<CloudParts, 'websiteUrl'>): Script =>
  async (turn) => {
    const [word = '', more = ''] = turn.rest.split(/\s+/);
    if (word === 'app') return launchApp(turn, parts, more);
    if (word === 'secrets') return askForSecrets(turn);
    if (word === 'talk') return talk(turn);
    if (word === 'event') return launchAside(turn);
    const count = clamp(Math.floor(Number(word)) || 1, 1, JOBS.length);
    const jobs = count === 1 ? JOBS.slice(1, 2) : JOBS.slice(0, count);
    await turn.say('On it. You can follow along here.', { pieces: 8 });
    for (const job of jobs) {
      const run = start(turn, job);
      if (job.plan === 'finishes') await leaveArtifacts(turn, run);
    }
  };
