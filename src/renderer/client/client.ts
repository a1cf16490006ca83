import type { Clock } from '../../foundation/clock.ts';
import type { CellView } from '../../foundation/resources/cell.ts';
import { createAccountModule } from './account/accountModule.ts';
import { createConnectionModule } from './box/connectionModule.ts';
import type { ModuleDeps } from './clientModule.ts';
import { createExperimentsModule } from './experiments/experimentsModule.ts';
import { startModuleChain } from './moduleChain.ts';
import { createPreferencesModule } from './preferences/preferencesModule.ts';
import type { BootState } from './root/accountChange.ts';
import type { EnabledFeatures } from './root/enabledFeatures.ts';
import { createRosterModule } from './roster/rosterModule.ts';
import { createSelectionModule } from './selection/selectionModule.ts';
import { createSendModule } from './send/sendModule.ts';
import { createTranscriptModule } from './transcript/transcriptModule.ts';
import type { DesktopClient } from './transport/desktopClient.ts';
import type { CoordinatorSource } from './transport/source.ts';

interface RootMembers {
  desktop: DesktopClient;
  source: CoordinatorSource;
  clock: Clock;
  /** Whether the account's data is there to be shown. */
  boot: CellView<BootState>;
  /** Null while nobody is signed in. */
  accountSlot: CellView<string | null>;
  enabledFeatures: CellView<EnabledFeatures>;
}

/** All that the screens of a window read and call. */
export interface Client extends RootMembers, ModuleMembers {}

type ModuleMembers = ReturnType<typeof createModules>['members'];

/**
 * One line a module. In this order they are built, reset and told of what happened; disposed the other way round.
 * A module takes what it needs of those above it, so one that is missing or stands too low fails the types.
 */
export const createModules = (deps: ModuleDeps, plainSource: CoordinatorSource) =>
  startModuleChain(deps)
    .add(createAccountModule)
    .add(createExperimentsModule)
    .add(createPreferencesModule)
    .add(createConnectionModule)
    .add(createRosterModule)
    .add(createTranscriptModule)
    .add((known) => createSendModule({ ...known, source: plainSource }))
    .add((known) => createSelectionModule({ ...known, onlyAgentId: deps.desktop.popoutAgentId }));
