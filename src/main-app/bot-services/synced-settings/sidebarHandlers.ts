import { Code } from '@connectrpc/connect';
import type { BoxHostSettings } from '../../../contracts/coordinator/hostSettings.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { type SidebarSection, SidebarSectionsModel } from '../../../foundation/model/bots/sidebarSections.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import type { DesktopSettingsStore } from '../../../main-core/settings/settingsStore.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import type { SidebarSectionRecord } from '../../../contracts/host/methods/cartAndPins.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { OrvoBot } from '../clients/orvoBot.ts';
import { type BoxPreferencesPort, requireActiveScope } from './boxPreferences.ts';

class HostSettingsReadError extends TambDomainError {
  override name = 'HostSettingsReadError';
}

class HostSettingsWriteError extends TambDomainError {
  override name = 'HostSettingsWriteError';
}

const BOX_READ_TIMEOUT_MS = 10_000;

export interface SidebarHandlerDeps extends Pick<OrvoBot, 'runtimeSettings'> {
  box: BoxPreferencesPort;
  settings: Pick<DesktopSettingsStore, 'getActiveAccountScope' | 'setPinnedAgentIds' | 'setSidebarSections'>;
  clock: Clock;
}

/** The order of the sidebar, which follows the user to their other devices. */
export function sidebarHandlers({ runtimeSettings, box, settings, clock }: SidebarHandlerDeps) {
  const readDeadline = createDeadlinePolicy({
    name: 'host-settings-read',
    timeoutMs: BOX_READ_TIMEOUT_MS,
    clock,
  });
  const scopeFor = (accountSlot: string | null = null) =>
    requireActiveScope(
      settings.getActiveAccountScope,
      accountSlot === null ? undefined : accountScopeOfPrincipal({ principal: accountSlot }),
    );

  const readBox = async (accountSlot?: string | null) => {
    const scope = scopeFor(accountSlot);
    let answer: BoxHostSettings;
    try {
      answer = await readDeadline.run(() => box.read('background'));
    } catch (cause) {
      throw new HostSettingsReadError('The box’s settings can’t be read', { cause });
    }
    requireActiveScope(settings.getActiveAccountScope, scope);
    return answer;
  };

  return {
    getHostPinnedAgents: async () => agentIdsOf((await readBox()).pinnedAgentIds),
    getServerPinnedAgents: () => runtimeSettings.readPinnedAgents({ accountScope: scopeFor() }),
    async setHostPinnedAgents({ pinnedAgentIds }) {
      const expectedAccountScope = scopeFor();
      skipRefusedSettingsWrite(() => settings.setPinnedAgentIds(pinnedAgentIds), 'pinned-agents');
      const answer = await box.push({ pinnedAgentIds }, { expectedAccountScope });
      return answer && agentIdsOf(answer.pinnedAgentIds);
    },

    async getHostSidebarSections({ accountSlot }) {
      const stored = await runtimeSettings.readSidebarSections({ accountScope: scopeFor(accountSlot) });
      return recordsOf(stored ?? sectionsOf((await readBox(accountSlot)).sidebarSections));
    },
    async setHostSidebarSections({ sections, base = null, accountSlot }) {
      const accountScope = scopeFor(accountSlot);
      const writeToBox = async () => {
        const answer = await box.push({ sidebarSections: sections }, { expectedAccountScope: accountScope });
        if (!answer) throw new HostSettingsWriteError('The box can’t be reached');
        return sectionsOf(answer.sidebarSections) ?? [];
      };
      const stored = await runtimeSettings
        .writeSidebarSections({ accountScope, sections, base })
        .catch((error: unknown) => {
          // Older backends leave the list to the box.
          if (!isConnectError(error, Code.Unimplemented)) throw error;
          return writeToBox();
        });
      requireActiveScope(settings.getActiveAccountScope, accountScope);
      skipRefusedSettingsWrite(() => settings.setSidebarSections(stored), 'sidebar-sections');
      return recordsOf(stored) ?? [];
    },
  } satisfies Partial<MainEdgeHandlers>;
}

const agentIdsOf = (value: unknown): string[] | null =>
  Array.isArray(value) ? [...new Set(value.flatMap((id) => parseAgentId(id) ?? []))] : null;

const sectionsOf = (value: unknown): SidebarSection[] | null =>
  Array.isArray(value) ? SidebarSectionsModel.parse(value) : null;

const recordsOf = (sections: readonly SidebarSection[] | null): SidebarSectionRecord[] | null =>
  sections && SidebarSectionsModel.withoutFolds(sections);
