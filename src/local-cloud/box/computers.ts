import type { ForeverBoxStatus } from '../../contracts/coordinator/foreverBox.ts';
import { VNC_PORTS } from '../../contracts/coordinator/gatewayWire.ts';
import { checkedCommands, type GatewayCommands } from '../gateway/command.ts';
import type { CloudAccount } from '../world/accounts.ts';

/** The software of an account's box. A new box is one image behind. */
export const imageOf = (account: CloudAccount) => account.keep('box-image', () => ({ isOutdated: true }));

/** Each Bot's computer runs whenever the box does. */
function statusOf(account: CloudAccount, agentId: string): ForeverBoxStatus | null {
  const bot = account.bots.find(agentId);
  if (!bot) return null;
  return {
    agentId,
    state: 'running',
    // The address inside the box. The coordinator turns it into the one from outside.
    vncUrl: `http://localhost:${VNC_PORTS.primary}/vnc.html`,
    handoff: (bot.runsOn === 'box' && bot.awaited?.handoff) || null,
    imageUpdateAvailable: imageOf(account).isOutdated,
  };
}

export function computerCommands(): GatewayCommands {
  /** The last status of each computer that an app has asked about. */
  const told = new WeakMap<CloudAccount, Map<string, string>>();
  const tellOfChanges = (account: CloudAccount) => {
    const known = new Map<string, string>();
    told.set(account, known);
    account.changes.add((change) => {
      if (change.kind !== 'bot' || !known.has(change.bot.id)) return;
      const status = statusOf(account, change.bot.id);
      if (!status || known.get(status.agentId) === JSON.stringify(status)) return;
      known.set(status.agentId, JSON.stringify(status));
      account.changes.tell({ kind: 'computer', status });
    });
    return known;
  };
  const answer = ({ id }: { id: string }, { account }: { account: CloudAccount }) => {
    const status = statusOf(account, id);
    (told.get(account) ?? tellOfChanges(account)).set(id, JSON.stringify(status));
    return status;
  };
  return checkedCommands({ getForeverBoxStatus: answer, ensureForeverBox: answer });
}
