import { randomUUID } from 'node:crypto';
import { release } from 'node:os';
import { join } from 'node:path';
import { DISCOVERY_FILE } from '../../../contracts/daemon/discoveryRecord.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import type { ReliabilityReports } from '../../../main-core/reliability/reliabilityReports.ts';
import { AiMethods } from '../../../proto/duzaziru/v1/ai_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { Accounts } from '../../accounts/startAccounts.ts';
import { createTambMivrenBackendClient } from '../../accounts/backend/backendClient.ts';
import { readDiscovery } from '../../box/daemon/daemonFiles.ts';
import { launchId } from '../launchId.ts';
import { mayReport, sendIfAllowed } from '../reportConsent.ts';
import { createSampleReader, type ReaderSample, processMetricsRequestOf } from './metricsRequest.ts';
import { createProcessClassifier, type ProcessClass } from './processClasses.ts';
import { readProcessTree } from './processList.ts';
import { createUsageAggregator } from './processUsage.ts';

export interface ProcessUsageDeps
  extends Pick<Accounts, 'access' | 'admission'>,
    Pick<ReliabilityReports, 'report'> {
  core: Pick<HostCore, 'clock' | 'folders' | 'runtime'>;
}

/** Rare enough that nobody could measure it. */
const LOOK_EVERY_MS = 60_000;
const LOOKS_A_SAMPLE = 30;
const REPORT_MS = 10_000;

const AiService = serviceOf('duzaziru.v1.AiService', AiMethods);

/** Looks now and then how much memory and time the app's processes take, and those that Bots have started here. */
export function startProcessUsage({ core, access, admission, report }: ProcessUsageDeps): { stop(): void } {
  const { clock, folders, runtime } = core;
  const { facts, life } = runtime;
  const end = new AbortController();
  const readDaemon = () => readDiscovery(join(folders.dataRoot, DISCOVERY_FILE))?.pid;
  const readForeignRoots = () => [readDaemon()].filter((pid) => pid !== undefined);
  const classify = createProcessClassifier({
    mainPid: process.pid,
    async readAppMetrics() {
      const processes = await life.processes({ namingFramesFromKb: Number.POSITIVE_INFINITY });
      return new Map<number, ProcessClass>([
        ...processes.map(({ pid, kind }) => [pid, classOfKind(kind)] as const),
        ...readForeignRoots().map((pid) => [pid, 'helper'] as const),
      ]);
    },
    readForeignRoots,
  });
  const usage = createUsageAggregator({ emit: report });
  const reader = createSampleReader(launchId);
  const clientFacts = {
    os: facts.platform,
    osVersion: release(),
    arch: facts.arch,
    clientVersion: facts.appVersion,
    clientId: randomUUID(),
  };
  const send = async (sample: ReaderSample) => {
    if ((await admission.getStatus()).kind !== 'logged-in') return;
    await sendIfAllowed(mayReport(access), () =>
      createTambMivrenBackendClient(AiService, access).reportTambProcessMetrics(
        processMetricsRequestOf(sample, clientFacts),
        { timeoutMs: REPORT_MS, signal: end.signal },
      ),
    );
  };
  const look = async () => {
    const rows = await readProcessTree([process.pid, ...readForeignRoots()]);
    if (!rows) return end.abort();
    const classes = await classify(rows);
    const atMs = clock.now();
    usage.record(rows, classes, atMs);
    if (reader.add(rows, classes, atMs) < LOOKS_A_SAMPLE) return;
    // Nobody waits for it, and a sample that doesn't arrive is no loss.
    send(reader.take()).catch((error: unknown) => {
      if (!end.signal.aborted) reportDesktopEdgeFailure('process-usage', 'report', error);
    });
  };
  createPollingPolicy({ name: 'tamb-process-usage', intervalMs: LOOK_EVERY_MS, leading: false, clock }).start(
    () => look().catch((error: unknown) => reportDesktopEdgeFailure('process-usage', 'look', error)),
    end.signal,
  );
  return { stop: () => end.abort() };
}

function classOfKind(kind: string): ProcessClass {
  const name = kind.toLowerCase();
  if (name.startsWith('gpu')) return 'gpu';
  return name === 'browser' || name === 'renderer' ? name : 'utility';
}
