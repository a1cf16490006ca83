import type { LocalExecDaemonDiscovery } from '../../contracts/daemon/discoveryRecord.ts';
import { APP_VERSION_SETTING, PROXY_FINGERPRINT_SETTING } from '../../contracts/daemon/handoff.ts';
import { SUPERVISED_WINDOW_MS } from '../../contracts/daemon/stateFiles.ts';
import { probeDaemon } from './probe.ts';
import type { SupervisorContext } from './supervisorContext.ts';

const RESPAWN_LIMIT = 5;
const START_GRACE_MS = 12_000;

const GIVE_UP_TEXTS = {
  respawn_limit: 'respawn limit reached',
  files_key_replace_limit: 'files-key replace limit reached',
} as const;

export interface AccountLife {
  generation: number;
  /** A running daemon may be another account's when the last one has just left, or the generation is unknown. */
  mayAdopt: boolean;
  proxyFingerprint: string;
}

/** Sees to it that one fitting daemon runs. Its caller runs one of its operations at a time. */
export function createDaemonKeeper(context: SupervisorContext, life: AccountLife) {
  const { control, paths, clock, deadline, log } = context;
  /** `failed`: the respawn limit was reached, and the host has been told. */
  let phase: 'absent' | 'active' | 'failed' = 'absent';
  let respawnCount = 0;
  let graceEndsAt = 0;
  let wasUnknowable = false;
  /** The last sign of life of a daemon that looked stopped. */
  let suspectedAt: number | undefined;

  const lastSignOf = (record: LocalExecDaemonDiscovery) => record.servingAt ?? record.startedAt;
  const isOverdue = (record: LocalExecDaemonDiscovery) =>
    clock.now() - lastSignOf(record) > SUPERVISED_WINDOW_MS;
  const fits = ({ filesKeyId, generation }: LocalExecDaemonDiscovery) =>
    filesKeyId === context.filesKeyId() && generation === life.generation;

  const spawn = async (deadDaemonRecord?: LocalExecDaemonDiscovery) => {
    phase = 'active';
    graceEndsAt = clock.monotonicNow() + START_GRACE_MS;
    const env = {
      [PROXY_FINGERPRINT_SETTING]: life.proxyFingerprint,
      [APP_VERSION_SETTING]: context.appVersion,
    };
    await deadline.run(() =>
      control.spawnLocalExecDaemon({
        env,
        logPath: paths.logPath,
        ...(deadDaemonRecord && { deadDaemonRecord }),
      }),
    );
  };
  const terminate = ({ pid }: LocalExecDaemonDiscovery) =>
    deadline.run(() => control.terminateProcess({ pid }));
  const replace = async (record: LocalExecDaemonDiscovery) => {
    await terminate(record);
    await spawn(record);
  };
  const withinLimit = async (reason: keyof typeof GIVE_UP_TEXTS, restart: () => Promise<void>) => {
    if (clock.monotonicNow() < graceEndsAt) return;
    if (respawnCount < RESPAWN_LIMIT) {
      respawnCount++;
      return restart();
    }
    if (phase === 'failed') return;
    phase = 'failed';
    log(GIVE_UP_TEXTS[reason]);
    control.report({ kind: 'daemon-give-up', reason });
  };

  const ensure = async () => {
    respawnCount = 0;
    const { kind, record } = probeDaemon(paths.discoveryPath);
    if (kind !== 'alive') return spawn(record);
    const isAdoptable = life.mayAdopt && fits(record) && record.proxyFingerprint === life.proxyFingerprint;
    if (!isAdoptable || isOverdue(record)) return replace(record);
    // The app has been updated. As below, the old daemon finishes its work first.
    if (record.appVersion !== context.appVersion) return spawn();
    phase = 'active';
  };
  const judge = async (record: LocalExecDaemonDiscovery) => {
    // After the computer has slept every record is old. Only one that stays so tells of a daemon that hangs.
    const isStopped = isOverdue(record) && suspectedAt === lastSignOf(record);
    suspectedAt = isOverdue(record) ? lastSignOf(record) : undefined;
    if (isStopped) return withinLimit('respawn_limit', () => replace(record));
    if (suspectedAt !== undefined || record.servingAt === undefined) return;
    // The old daemon finishes its work, and leaves when it sees the new one.
    if (!fits(record)) return withinLimit('files_key_replace_limit', spawn);
    phase = 'active';
    respawnCount = graceEndsAt = 0;
  };

  return {
    async tick() {
      if (phase === 'absent') return ensure();
      const { kind, record } = probeDaemon(paths.discoveryPath);
      if (kind === 'unknowable' && !wasUnknowable) log('unknowable_probe');
      wasUnknowable = kind === 'unknowable';
      if (kind === 'alive') await judge(record);
      else if (!wasUnknowable) await withinLimit('respawn_limit', () => spawn(record));
    },
    async stop() {
      const { kind, record } = probeDaemon(paths.discoveryPath);
      phase = 'absent';
      if (kind === 'alive') await terminate(record);
    },
  };
}
export type DaemonKeeper = ReturnType<typeof createDaemonKeeper>;
