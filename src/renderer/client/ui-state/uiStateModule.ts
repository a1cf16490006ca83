import { SidebarSectionsModel } from '../../../foundation/model/bots/sidebarSections.ts';
import { deriveCell } from '../../../foundation/resources/deriveCell.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ConnectionMembers } from '../box/connectionModule.ts';
import { type CartStore, createCartStore } from '../cart/cart.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { createLibraryPins, type LibraryPinsStore } from '../library/libraryPins.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import { sidebarOrderOf } from '../roster/sidebarOrder.ts';
import { createSidebarSectionsStore, type SidebarSectionsStore } from './sidebarSections.ts';
import { createUiState, type UiState } from './uiState.ts';

export interface UiStateMembers {
  uiState: UiState;
  sidebarSections: SidebarSectionsStore;
  cart: CartStore;
  libraryPins: LibraryPinsStore;
}

export interface UiStatePorts {
  /** The ids of the Bots in sight, in the order that pins, sections and folds give them. */
  sidebarOrder(agents: readonly { id: string }[]): string[];
}

type UiStateModuleDeps = Pick<
  ModuleDeps,
  'desktop' | 'registry' | 'clock' | 'legacyPersistence' | 'session'
> &
  Pick<ConnectionMembers, 'boxHostPhase' | 'connection'>;

export function createUiStateModule(
  deps: UiStateModuleDeps,
): ClientModule<UiStateMembers, RootPorts & UiStatePorts> {
  const { desktop, boxHostPhase, connection } = deps;
  // The host tells whether it lets the box rest, the stream whether it sleeps by itself.
  const boxSleep = deriveCell(
    [boxHostPhase.snapshots, connection.snapshots],
    () => boxHostPhase.snapshots.get() === 'asleep' || connection.snapshots.get().isBoxAsleep,
  );
  const isBoxAsleep = boxSleep.snapshots;
  const uiState = createUiState({
    ...deps,
    isBoxAsleep,
    isPopout: desktop.popoutAgentId !== null,
    pinnedAgentsBox: {
      get: () => desktop.getHostPinnedAgents(),
      readServer: () => desktop.getServerPinnedAgents(),
      set: (agentIds) => desktop.setHostPinnedAgents({ pinnedAgentIds: [...agentIds] }),
    },
    mirrorUnreadFilterMenu(isChecked) {
      desktop
        .setUnreadFilterMenuChecked({ isChecked })
        .catch((error: unknown) => captureError(error, { area: 'ui-state', level: 'warning' }));
    },
  });
  const sidebarSections = createSidebarSectionsStore(deps);
  const cart = createCartStore(deps);
  const libraryPins = createLibraryPins({ ...deps, uiState });
  const tellOfSleep = () => sidebarSections.noteBoxAsleep(isBoxAsleep.get());
  tellOfSleep();

  const load = () => {
    uiState.loadPinnedAgentsFromBox();
    sidebarSections.loadFromBox();
  };
  return {
    members: { uiState, sidebarSections, cart, libraryPins },
    ports: {
      sidebarOrder: (agents) =>
        sidebarOrderOf({
          agents,
          pinnedIds: uiState.pinnedAgents.get(),
          sections: SidebarSectionsModel.withFolds(
            sidebarSections.sections.get() ?? [],
            uiState.collapsedSectionIds.get(),
          ),
        }),
      noteServerResync: load,
      noteServerField: {
        pinnedAgents: uiState.loadPinnedAgentsFromBox,
        sidebarSections: sidebarSections.loadFromBox,
        cart: cart.refreshRead,
        libraryPins: libraryPins.refreshRead,
      },
    },
    lifecycle: combineLifecycles(
      boxSleep,
      isBoxAsleep.subscribe(tellOfSleep),
      { restore: uiState.restore, reset: uiState.resetAgentRefs, dispose: uiState.dispose },
      sidebarSections,
      cart,
      libraryPins,
      { connect: load, noteReconnect: load, noteWindowFocus: load },
    ),
  };
}
