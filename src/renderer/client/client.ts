import type { Clock } from '../../foundation/clock.ts';
import type { CellView } from '../../foundation/resources/cell.ts';
import { type AccountMembers, createAccountModule } from './account/accountModule.ts';
import { type ConnectionMembers, createConnectionModule } from './box/connectionModule.ts';
import type { ClientModule, ModuleDeps } from './clientModule.ts';
import { createExperimentsModule, type ExperimentsMembers } from './experiments/experimentsModule.ts';
import { createPreferencesModule, type PreferencesMembers } from './preferences/preferencesModule.ts';
import type { BootState } from './root/accountChange.ts';
import type { EnabledFeatures } from './root/enabledFeatures.ts';
import { createRosterModule, type RosterMembers } from './roster/rosterModule.ts';
import { createSelectionModule, type SelectionMembers } from './selection/selectionModule.ts';
import { createSendModule, type SendMembers } from './send/sendModule.ts';
import { createTranscriptModule, type TranscriptMembers } from './transcript/transcriptModule.ts';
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

export interface ModuleMembers
  extends AccountMembers,
    ExperimentsMembers,
    PreferencesMembers,
    ConnectionMembers,
    RosterMembers,
    TranscriptMembers,
    SendMembers,
    SelectionMembers {}

/** All that the screens of a window read and call. */
export interface Client extends RootMembers, ModuleMembers {}

/** In this order they are built, reset and told of what happened; disposed the other way round. */
export function createModules(deps: ModuleDeps, plainSource: CoordinatorSource) {
  const account = createAccountModule(deps);
  const experiments = createExperimentsModule(deps);
  const preferences = createPreferencesModule(deps);
  const connection = createConnectionModule(deps);
  const roster = createRosterModule(deps);
  const transcript = createTranscriptModule(deps);
  const send = createSendModule({ ...deps, ...transcript.members, source: plainSource });
  const selection = createSelectionModule({
    ...deps,
    ...roster.members,
    ...transcript.members,
    onlyAgentId: deps.desktop.popoutAgentId,
  });
  const modules: ClientModule<object>[] = [
    account,
    experiments,
    preferences,
    connection,
    roster,
    transcript,
    send,
    selection,
  ];
  const members = Object.assign({}, ...modules.map((module) => module.members)) as ModuleMembers;
  return { modules, members };
}
