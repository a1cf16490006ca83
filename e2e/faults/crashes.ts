import type { App } from '../harness/app.ts';
import { until } from '../harness/until.ts';
import type { User } from './user.ts';

const commands = {
  page: /--type=renderer/,
  browser: /^(?!.*--type=).*--remote-debugging-pipe/s,
  network: /network\.mojom/,
  coordinator: /node-agent-coordinator/,
  host: /boot\.js/,
};

export type Victim = keyof typeof commands;

export const VICTIMS = Object.keys(commands) as Victim[];

export const takesPageAlong = (victim: Victim) => victim !== 'network' && victim !== 'coordinator';

/** Kills a process of the app, and waits until there is a window to go on in. */
export async function crash(app: App, user: User, victim: Victim): Promise<void> {
  app.crash(commands[victim]);
  if (victim === 'host') {
    await until('the app to end', () => app.family().length === 0 || undefined);
    await app.start();
  }
  if (takesPageAlong(victim)) await user.findWindow();
}
