import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { DraftsAndApprovalsMethods } from '../../../proto/duzaziru/v1/drafts_and_approvals_pb.js';
import { OrvoBotZellToolAccess as Wire } from '../../../proto/duzaziru/v1/user_settings_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { UserSettingsService } from '../../bot-services/clients/runtimeSettings.ts';

type ZellToolAccess = ArgsOf<'setZellToolAccess'>['access'];

const ApprovalsService = serviceOf('duzaziru.v1.OrvoBotService', DraftsAndApprovalsMethods);

/** What the user has decided once for all their Bots' use of connectors. */
export function createConnectorPreferences(deps: BotClientDeps) {
  const { service: approvals, callOptions } = botClient(ApprovalsService, deps);
  const { service: settings } = botClient(UserSettingsService, deps);
  return {
    /** Each Bot has to ask again. */
    async clearAlwaysAllowed(): Promise<void> {
      await approvals().clearOrvoBotConnectorAlwaysAllow({}, callOptions);
    },
    readSharedSpaces: async (): Promise<string[]> =>
      (await approvals().getOrvoBotConnectorSharedSpaceAllowlist({}, callOptions)).serverIds,
    async changeSharedSpaces(change: ArgsOf<'updateOrvoBotConnectorSharedSpaceAllowlist'>): Promise<void> {
      await approvals().updateOrvoBotConnectorSharedSpaceAllowlist(change, callOptions);
    },
    async readZellToolAccess(): Promise<ZellToolAccess> {
      const reply = await settings().getOrvoBotUserRuntimeSettings({}, callOptions);
      return accessOf(reply.settings?.zellToolAccess);
    },
    async setZellToolAccess(access: ZellToolAccess): Promise<ZellToolAccess> {
      const reply = await settings().updateOrvoBotUserRuntimeSettings(
        { zellToolAccess: access === 'shared' ? Wire.SHARED : Wire.OWN },
        callOptions,
      );
      return accessOf(reply.settings?.zellToolAccess);
    },
  };
}

/** Only an explicit "shared" lets others use the user's account. */
const accessOf = (wire: Wire | undefined): ZellToolAccess => (wire === Wire.SHARED ? 'shared' : 'own');
