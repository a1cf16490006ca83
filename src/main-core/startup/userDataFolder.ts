import { readFileSync, rmdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { APP_NAME } from '../../contracts/boot/app.ts';
import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { reportDesktopEdgeFailureClass } from '../../foundation/errors/edgeFailures.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';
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

export type UserDataReason =
  | 'nonwindows'
  | 'unpackaged'
  | 'lab'
  | 'isolated-user-data'
  | 'nondefault-user-data'
  | 'canonical-fresh'
  | 'canonical-existing'
  | 'canonical-marked'
  | 'canonical-unsafe'
  | 'conflict-preserved'
  | 'legacy-unsafe'
  | 'awaiting-update'
  | 'migrated'
  | 'migrated-by-peer'
  | 'migration-failed';

export type UserDataSettlement = FolderSettlement<UserDataReason>;

export interface UserDataFacts extends Pick<FolderMove, 'rename'> {
  platform: Facts['platform'];
  isPackaged: boolean;
  isLabBuild: boolean;
  hasIsolatedUserData: boolean;
  appDataDir: string;
  /** Where the runtime keeps the data unless told otherwise. */
  canonicalUserDataDir: string;
  isUpdatedLaunch: boolean;
  removeEmpty?: (folder: string) => void;
}

const LEGACY_NAME = 'Tamb';

/** Only right after an update is it sure that no earlier version will look for the folder at its old place. */
export function settleWindowsUserData(facts: UserDataFacts): UserDataSettlement {
  const { isUpdatedLaunch, rename, removeEmpty = rmdirSync } = facts;
  const unchanged = (reason: UserDataReason): UserDataSettlement => ({ route: 'unchanged', reason });
  if (facts.platform !== 'win32') return unchanged('nonwindows');
  if (!facts.isPackaged) return unchanged('unpackaged');
  if (facts.isLabBuild) return unchanged('lab');
  if (facts.hasIsolatedUserData) return unchanged('isolated-user-data');
  const legacyRoot = join(facts.appDataDir, LEGACY_NAME);
  const canonicalRoot = join(facts.appDataDir, APP_NAME);
  if (resolve(canonicalRoot) !== resolve(facts.canonicalUserDataDir))
    return unchanged('nondefault-user-data');

  const { legacy, canonical } = settlementsFor<UserDataReason>({
    legacy: legacyRoot,
    canonical: canonicalRoot,
  });

  const canonicalKind = pathKindOf(canonicalRoot);
  const legacyKind = pathKindOf(legacyRoot);
  if (legacyKind === 'absent') {
    const isFresh = canonicalKind === 'absent' && markFolder(canonicalRoot);
    return canonical(isFresh ? 'canonical-fresh' : 'canonical-existing');
  }
  if (legacyKind === 'unsafe') return legacy('legacy-unsafe');
  if (isMarked(canonicalRoot)) return canonical('canonical-marked');
  if (canonicalKind === 'unsafe') return legacy('canonical-unsafe');
  if (canonicalKind === 'directory') {
    const entries = entriesOf(canonicalRoot);
    if (!entries) return legacy('canonical-unsafe');
    if (entries.length > 0) return canonical('conflict-preserved');
  }
  if (!isUpdatedLaunch) return legacy('awaiting-update');
  if (canonicalKind === 'directory' && !attemptSync(() => removeEmpty(canonicalRoot)).ok)
    return legacy('canonical-unsafe');
  const outcome = migrateFolder({ from: legacyRoot, to: canonicalRoot, rename });
  return outcome === 'migration-failed' ? legacy(outcome) : canonical(outcome);
}

const REPORTED_REASONS: readonly UserDataReason[] = [
  'canonical-unsafe',
  'conflict-preserved',
  'legacy-unsafe',
  'migration-failed',
];

export interface UserDataFolder {
  settlement: UserDataSettlement;
  /** Whether this start was given a folder of its own, as tests and second copies are. */
  hasIsolatedUserData: boolean;
}

/** Points the runtime at the chosen folder, so it has to run before anything is kept there. */
export function runUserDataSettlement({
  runtime: { facts, life },
  environment,
}: {
  runtime: Pick<DesktopRuntime, 'facts' | 'life'>;
  environment: Pick<DesktopEnvironment, 'labBuild'>;
}): UserDataFolder {
  const appDataDir = life.folder('appData');
  const userDataDir = life.folder('userData');
  const hasIsolatedUserData = resolve(userDataDir) !== resolve(appDataDir, facts.appName);
  const settlement = settleWindowsUserData({
    platform: facts.platform,
    isPackaged: facts.isPackaged,
    isLabBuild: environment.labBuild,
    hasIsolatedUserData,
    appDataDir,
    canonicalUserDataDir: userDataDir,
    isUpdatedLaunch: facts.platform === 'win32' && isUpdatedLaunch(facts, join(appDataDir, LEGACY_NAME)),
  });
  if (settlement.root) life.setDataFolder(settlement.root);
  if (isOneOf(REPORTED_REASONS, settlement.reason))
    reportDesktopEdgeFailureClass('startup', 'user-data-settlement', settlement.reason);
  return { settlement, hasIsolatedUserData };
}

/** The installer says so, or the note that the earlier version left when it asked for this one. */
function isUpdatedLaunch({ argv, appVersion }: Facts, legacyFolder: string): boolean {
  if (argv.includes('--updated')) return true;
  const note = attemptSync(() => readFileSync(join(legacyFolder, 'update-apply.json'), 'utf8'));
  const marker = note.ok ? parseJsonOrUndefined(note.value) : undefined;
  return isUnknownRecord(marker) && marker.targetVersion === appVersion;
}
