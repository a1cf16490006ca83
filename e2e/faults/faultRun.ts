import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { authPaths } from '../../src/contracts/host/backendWire.ts';
import type { App, AppOptions } from '../harness/app.ts';
import { findTexts } from '../harness/findTexts.ts';
import { until } from '../harness/until.ts';
import { awaitAgreement, type Ledger, linesInCloud } from './agreement.ts';
import { type Bot, promptOf } from './cast.ts';
import { cloudFaults, healCloud } from './cloudFaults.ts';
import { crash, takesPageAlong } from './crashes.ts';
import { describeStep, type Step } from './steps.ts';
import { createUser } from './user.ts';

/** The longest that the host takes to store a renewed token. */
const RENEWAL_MS = 5000;

export const faultRunApp: AppOptions = { world: {}, signedIn: true };

/**
 * Two people write to a box Bot and a server Bot while things go wrong. In the end the cloud must have each prompt
 * once, under its own account, and the window must show what the cloud has.
 */
export async function runFaults(app: App, steps: readonly Step[], tell = (_line: string) => {}) {
  const { control } = app.cloud;
  const user = createUser(app);
  const ledger: Ledger = new Map();

  /** A temporary file doesn't count: its content is lost if the host dies now. */
  const isKept = async (prompt: string, bot: Bot) =>
    findTexts(join(app.dataFolder, 'client-persistence'), [prompt]).some(
      ([, file]) => !file.endsWith('.tmp'),
    ) || (await linesInCloud(app, user.person, bot)).join().includes(prompt);
  const check = async () => {
    await healCloud(control);
    await awaitAgreement(app, user, ledger);
  };
  /** A refresh token works once, and the host may have died before it had stored the next one. */
  const replaceLostTokens = async (diedAt: number) => {
    const renewals = await control.calls({ call: authPaths.refresh });
    if (!renewals.some(({ atMs }) => atMs > diedAt - RENEWAL_MS)) return;
    await healCloud(control);
    await user.signInAsOther();
    await user.signInAsOther();
  };
  const take = async ({ bot, before, isFromSmallWindow, pauseMs, after }: Step, prompt: string) => {
    await user.open(bot);
    const small = isFromSmallWindow ? await user.openSmallWindow(bot) : null;
    await (before === 'the cloud is well' ? healCloud(control) : cloudFaults[before](control, bot));
    ledger.set(prompt, 'owed');
    await user.send(prompt, small ?? app);
    await sleep(pauseMs);
    if (small) {
      const looksSent = await user.seesAsSent(prompt, small);
      await small.page.close();
      if (!looksSent && !(await isKept(prompt, bot))) ledger.set(prompt, 'optional');
    }
    if (after.kind === 'account change') return user.changeAccount();
    if (after.kind === 'overlapping account changes') return user.changeAccountThrice();
    if (after.kind === 'check') return check();
    if (after.kind === 'kill' && takesPageAlong(after.victim)) {
      const looksSent = await user.seesAsSent(prompt);
      if (!looksSent && !(await isKept(prompt, bot))) ledger.set(prompt, 'optional');
      if (after.isInAccountChange) await user.beginAccountChange().then(() => sleep(pauseMs));
      const crashedAt = Date.now();
      await crash(app, user, after.victim);
      if (after.victim === 'host') await replaceLostTokens(crashedAt);
      return;
    }
    if (after.kind === 'kill') await crash(app, user, after.victim);
    if (ledger.get(prompt) === 'owed')
      await until(`${prompt} to be stored`, async () => (await isKept(prompt, bot)) || undefined);
  };

  // An account that has never seen its Bots has none to write to while the cloud is away.
  await user.watchForStrangers();
  await check();
  await user.signInAsOther();
  await check();
  for (const [index, step] of steps.entries()) {
    const line = `${index + 1}. ${user.person.name}: ${describeStep(step)}`;
    app.installation.log.add('run', line);
    tell(line);
    await take(step, promptOf(user.person, step.bot, index + 1));
  }
  await check();
  await user.changeAccount();
  await check();
}
