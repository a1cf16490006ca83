import { mkdirSync, statSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { reportDesktopEdgeFailureClass } from '../../foundation/errors/edgeFailures.ts';
import { isProcessAlive } from '../../foundation/system/processAlive.ts';
import { isOneOf } from '../../foundation/validate/records.ts';
import type { DesktopEnvironment } from '../environment/desktopEnvironment.ts';
import {
  settlementsFor,
  entriesOf,
  type FolderMove,
  type FolderSettlement,
  isMarked,
  markFolder,
  migrateFolder,
  pathKindOf,
} from './folderMigration.ts';
import {
  isTambHostProcess,
  type ProcessLook,
  readLegacyHostLiveness,
  readLegacyWriterLiveness,
} from './legacyWriters.ts';

/** Names the data folder that a start has to use. */
export const DATA_ROOT_VARIABLE = 'TAMB_DATA_ROOT';

export type DataRootReason =
  | 'unpackaged'
  | 'lab'
  | 'data-root-override'
  | 'isolated-user-data'
  | 'canonical-fresh'
  | 'canonical-existing'
  | 'canonical-marked'
  | 'canonical-conflict'
  | 'legacy-unsafe'
  | 'live-legacy-host'
  | 'unknown-legacy-writer'
  | 'idle-legacy-writer'
  | 'busy-legacy-writer'
  | 'migrated'
  | 'migrated-by-peer'
  | 'migration-failed';

export interface DataRootSettlement extends FolderSettlement<DataRootReason> {
  /** Id of the idle process that keeps the folder from being moved. */
  pid?: number;
}

export interface DataRootFacts extends Partial<ProcessLook>, Pick<FolderMove, 'rename'> {
  isPackaged: boolean;
  isLabBuild: boolean;
  hasDataRootOverride: boolean;
  hasIsolatedUserData: boolean;
  homeDir: string;
}

/** A folder is only moved while nobody can be writing into it, and never over anything that may be somebody's. */
export function settleDataRoot(facts: DataRootFacts): DataRootSettlement {
  const unchanged = (reason: DataRootReason): DataRootSettlement => ({ route: 'unchanged', reason });
  if (!facts.isPackaged) return unchanged('unpackaged');
  if (facts.isLabBuild) return unchanged('lab');
  if (facts.hasDataRootOverride) return unchanged('data-root-override');
  if (facts.hasIsolatedUserData) return unchanged('isolated-user-data');

  const legacyRoot = join(facts.homeDir, '.tamb');
  const canonicalRoot = join(facts.homeDir, '.orvo-bot');
  const { legacy, canonical } = settlementsFor<DataRootReason>({
    legacy: legacyRoot,
    canonical: canonicalRoot,
  });

  const canonicalKind = pathKindOf(canonicalRoot);
  const isCanonicalMarked = isMarked(canonicalRoot);
  const legacyKind = pathKindOf(legacyRoot);
  if (legacyKind === 'absent') {
    if (canonicalKind === 'directory' && !isCanonicalMarked && !holdsOurFiles(canonicalRoot))
      return legacy('canonical-conflict');
    const isNowMarked = isCanonicalMarked || (canonicalKind !== 'unsafe' && markFolder(canonicalRoot));
    return canonical(canonicalKind === 'absent' && isNowMarked ? 'canonical-fresh' : 'canonical-existing');
  }
  if (legacyKind === 'unsafe' || !isFolder(dirname(legacyRoot))) return legacy('legacy-unsafe');

  const look = { isProcessAlive, isTambHostProcess, ...facts };
  const host = readLegacyHostLiveness(legacyRoot, look);
  if (host === 'live') return legacy('live-legacy-host');
  const writer = readLegacyWriterLiveness(legacyRoot, look);
  if (host === 'unknown' || writer.kind === 'unknown') return legacy('unknown-legacy-writer');
  if (writer.kind === 'live')
    return writer.inflightCount > 0
      ? legacy('busy-legacy-writer')
      : { ...legacy('idle-legacy-writer'), pid: writer.pid };

  if (isCanonicalMarked) return canonical('canonical-marked');
  const isFree = canonicalKind === 'absent' || entriesOf(canonicalRoot)?.length === 0;
  if (canonicalKind === 'unsafe' || !isFree) return legacy('canonical-conflict');
  const outcome = migrateFolder({ from: legacyRoot, to: canonicalRoot, rename: facts.rename });
  return outcome === 'migration-failed' ? legacy(outcome) : canonical(outcome);
}

export interface DataRoot {
  /** To be handed to child processes. In the host's own environment, the next start would inherit it. */
  folder: string;
  settlement: DataRootSettlement;
}

const REPORTED_REASONS: readonly DataRootReason[] = [
  'canonical-conflict',
  'legacy-unsafe',
  'unknown-legacy-writer',
  'migration-failed',
];

/** Only for the primary instance: another one might be using the folder. */
export function runDataRootSettlement({
  runtime: { facts, life },
  environment,
  hasIsolatedUserData,
}: {
  runtime: Pick<DesktopRuntime, 'facts' | 'life'>;
  environment: Pick<DesktopEnvironment, 'labBuild' | 'childProcessEnvironment'>;
  hasIsolatedUserData: boolean;
}): DataRoot {
  const override = environment.childProcessEnvironment[DATA_ROOT_VARIABLE];
  const settlement = settleDataRoot({
    isPackaged: facts.isPackaged,
    isLabBuild: environment.labBuild,
    hasDataRootOverride: Boolean(override),
    hasIsolatedUserData,
    homeDir: life.folder('home'),
  });
  const ownFolder = hasIsolatedUserData
    ? join(life.folder('userData'), 'data-root')
    : join(life.folder('home'), '.orvo-bot-dev');
  const folder = settlement.root ?? (override ? resolve(override) : ownFolder);
  // Code that needs a file in the folder reports the failure better than a start that ends here.
  attemptSync(() => mkdirSync(folder, { recursive: true, mode: 0o700 }));
  if (isOneOf(REPORTED_REASONS, settlement.reason))
    reportDesktopEdgeFailureClass('startup', 'data-root-settlement', settlement.reason);
  return { folder, settlement };
}

/** An empty folder counts as ours: if it isn't, nothing is lost. */
function holdsOurFiles(folder: string): boolean {
  const entries = entriesOf(folder);
  return entries !== null && (entries.length === 0 || entries.some((name) => name.startsWith('local-exec')));
}

const isFolder = (path: string): boolean => {
  const read = attemptSync(() => statSync(path).isDirectory());
  return read.ok && read.value;
};
