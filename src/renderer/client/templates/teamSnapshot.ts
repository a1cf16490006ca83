import {
  type TemplateExportPolicy,
  templateExportPolicy,
} from '../../../contracts/coordinator/methods/templates.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { captureError } from '../../platform/errorReports.ts';
import { createPersistedSlice, type PersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import type { OpenTeam } from '../roster/openTeam.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { TEMPLATES_AREA } from './templateReads.ts';

interface TeamSnapshotDeps {
  registry: SliceRegistry;
  source: Pick<CoordinatorSource, 'getBotTemplateExportPolicy'>;
  /** What was read so far is of another team. */
  onTeamChanged(): void;
}

function parsePolicy(value: unknown): TemplateExportPolicy | null {
  const checked = templateExportPolicy.check(value, []);
  return checked.ok ? checked.value : null;
}

/** What the open team allows. The last answer is kept for each team, so that menus are right from the start. */
export function createTeamSnapshot({ registry, source, onTeamChanged }: TeamSnapshotDeps) {
  const policy = createCell<TemplateExportPolicy | null>(null, { name: 'template-export-policy' });
  let openTeam: OpenTeam = { kind: 'awaiting' };
  let accountSlot: string | null = null;
  let keyed: { teamId: number | null; slice: PersistedSlice<TemplateExportPolicy> } | null = null;
  let read: Promise<void> | null = null;
  let isWanted = false;

  const forget = () => {
    keyed?.slice.dispose();
    keyed = null;
    read = null;
    policy.set(null);
  };

  function loadExportPolicy(): void {
    isWanted = true;
    if (read) return;
    const own: Promise<void> = source.getBotTemplateExportPolicy().then(
      (answer) => {
        if (read !== own) return;
        policy.set(answer);
        keyed?.slice.write(answer);
      },
      (error: unknown) => {
        if (read === own) read = null;
        captureError(error, { area: TEMPLATES_AREA, level: 'warning' });
      },
    );
    read = own;
  }

  async function follow(): Promise<void> {
    if (openTeam.kind === 'awaiting' || accountSlot === null || keyed?.teamId === openTeam.teamId) return;
    const { teamId } = openTeam;
    const isChange = keyed !== null;
    if (isChange) forget();
    const slice = createPersistedSlice({
      registry: { register: (name) => registry.register(name, teamId === null ? {} : { teamId }) },
      slice: 'team-templates',
      parse: parsePolicy,
    });
    keyed = { teamId, slice };
    if (isChange) onTeamChanged();
    if (isChange && isWanted) loadExportPolicy();
    const saved = await slice.restore(accountSlot);
    if (saved && !policy.get()) policy.set(saved);
  }

  const exportPolicy: CellView<TemplateExportPolicy | null> = policy;
  return {
    exportPolicy,
    loadExportPolicy,
    noteOpenTeam(team: OpenTeam) {
      openTeam = team;
      return follow();
    },
    restore(slot: string | null) {
      accountSlot = slot;
      return follow();
    },
    noteReconnect() {
      read = null;
      if (isWanted) loadExportPolicy();
    },
    reset() {
      forget();
      openTeam = { kind: 'awaiting' };
      accountSlot = null;
      isWanted = false;
    },
    dispose: forget,
  };
}
