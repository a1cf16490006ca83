import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { originalOf } from '../sharing/botAccess.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { slackOf, workspaceNamed } from './workspaces.ts';

export const slackConnectionsOf = (account: CloudAccount) =>
  account.bots.all().flatMap((held) => {
    const original = held.runsOn === 'server' ? originalOf(account, held) : undefined;
    if (!original) return [];
    const { apps, denials } = slackOf(original.owner);
    const app = apps[original.bot.id];
    if (!app) return denials[original.bot.id] ? { agentId: held.id, approvalDenied: true } : [];
    const { isRemovedInSlack = false, isUnreachable = false, needsUpdate = false } = app;
    return withoutAbsent({
      agentId: held.id,
      connected: app.status === 'installed' && !isRemovedInSlack,
      workspaceName: workspaceNamed(app.workspaceId)?.name,
      pendingAdminApproval: app.status === 'pending',
      approvalRequestUnsent: app.requestFiledAtMs === undefined,
      needsManifestUpdate: needsUpdate,
      appUnreachable: isUnreachable,
      removedInSlack: isRemovedInSlack,
    });
  });
