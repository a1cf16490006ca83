import type { Client } from '../../client/client.ts';
import type { WindowFollower } from '../../client/windowFollower.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { onceHostAnswers } from './onceHostAnswers.ts';

const found = Object.values(
  import.meta.glob<WindowFollower>('../../**/follower.ts', { eager: true, import: 'follower' }),
);

export function startFollowers(client: Client, followers: readonly WindowFollower[] = found): void {
  const isMainWindow = client.desktop.popoutAgentId === null;
  for (const follower of followers)
    if (isMainWindow || !follower.isMainWindowOnly) startFollower(client, follower);
}

export function startFollower(client: Client, { area, load }: WindowFollower): void {
  onceHostAnswers(client, () =>
    reportOutcome(
      area,
      load().then((follow) => follow(client)),
    ),
  );
}
