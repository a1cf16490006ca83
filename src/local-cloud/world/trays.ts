import type { BoxTray } from '../../contracts/coordinator/methods/trays.ts';
import type { CloudAccount, TurnFailure } from './accounts.ts';

const shelfOf = (account: CloudAccount) => account.keep<{ all: BoxTray[] }>('trays', () => ({ all: [] }));

/** The box keeps what went wrong with its Bots until the user puts it away. */
export const traysOf = (account: CloudAccount): BoxTray[] => shelfOf(account).all;

export function addFailureTray(account: CloudAccount, failure: TurnFailure, nowMs: number): void {
  traysOf(account).push({
    id: `box-turn:${failure.turnId}`,
    kind: 'error',
    agentId: failure.agentId,
    createdAt: nowMs,
    title: 'The Bot failed to respond',
    detail: failure.summary,
    ...(failure.code === 'usage_limit' && { errorKind: 'usage_limit' }),
  });
}

export function removeTrays(account: CloudAccount, goes: (tray: BoxTray) => boolean): void {
  shelfOf(account).all = traysOf(account).filter((tray) => !goes(tray));
}
