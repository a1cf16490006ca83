import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { type SidebarSection, SidebarSectionsModel } from '../../../foundation/model/bots/sidebarSections.ts';
import {
  type OrvoBotSidebarSections,
  type OrvoBotUserRuntimeSettings,
  UserSettingsMethods,
} from '../../../proto/duzaziru/v1/user_settings_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { backendAccessForScope } from '../../accounts/backend/accountClients.ts';
import { type BotClientDeps, botClient, requireField } from './botClient.ts';

interface OfAccount {
  accountScope: AccountScope;
}

/** What the backend keeps of a user for all devices. Each call is for one account, or isn't sent. */
export interface RuntimeSettingsClient {
  /** Null when nobody has made a list yet. */
  readPinnedAgents(of: OfAccount): Promise<string[] | null>;
  readSidebarSections(of: OfAccount): Promise<SidebarSection[] | null>;
  /** `base` is what the edit was made from. */
  writeSidebarSections(
    edit: OfAccount & { sections: readonly SidebarSection[]; base: readonly SidebarSection[] | null },
  ): Promise<SidebarSection[]>;
  /** Null while nobody has been asked. */
  readHasSeenOnboarding(of: OfAccount): Promise<boolean | null>;
  writeHasSeenOnboarding(change: OfAccount & { seen: boolean }): Promise<void>;
}

export const UserSettingsService = serviceOf('duzaziru.v1.OrvoBotService', UserSettingsMethods);

export function createRuntimeSettingsClient(deps: BotClientDeps): RuntimeSettingsClient {
  const clientOf = ({ accountScope }: OfAccount) =>
    botClient(UserSettingsService, { ...deps, access: backendAccessForScope(deps.access, accountScope) });
  const read = async (of: OfAccount): Promise<Partial<OrvoBotUserRuntimeSettings>> => {
    const { service, callOptions } = clientOf(of);
    return (await service().getOrvoBotUserRuntimeSettings({}, callOptions)).settings ?? {};
  };

  return {
    readPinnedAgents: async (of) => (await read(of)).pinnedAgents?.agentIds ?? null,
    readSidebarSections: async (of) => sectionsOf((await read(of)).sidebarSections),
    async writeSidebarSections({ sections, base, ...of }) {
      const { service, callOptions } = clientOf(of);
      const { settings } = await service().updateOrvoBotUserRuntimeSettings(
        {
          sidebarSections: { sections: SidebarSectionsModel.withoutFolds(sections) },
          ...(base && { sidebarSectionsBase: { sections: SidebarSectionsModel.withoutFolds(base) } }),
        },
        callOptions,
      );
      // The backend may leave out an empty list, but never one with sections that it has just taken.
      const stored = sectionsOf(settings?.sidebarSections) ?? (sections.length === 0 ? [] : null);
      return requireField('UpdateOrvoBotUserRuntimeSettings', 'sidebar sections', stored);
    },
    readHasSeenOnboarding: async (of) => (await read(of)).hasSeenOnboarding ?? null,
    async writeHasSeenOnboarding({ seen, ...of }) {
      const { service, callOptions } = clientOf(of);
      await service().updateOrvoBotUserRuntimeSettings({ hasSeenOnboarding: seen }, callOptions);
    },
  };
}

const sectionsOf = (wire: OrvoBotSidebarSections | undefined) =>
  wire ? SidebarSectionsModel.parse(wire.sections) : null;
