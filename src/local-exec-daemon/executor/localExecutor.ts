import { hostname } from 'node:os';
import { readCurrentDeviceSwitches } from '../../foundation/local-tools/currentSettings.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import { terminalsFolderOf } from '../files/confine.ts';
import { DEFAULT_MAX_FILE_BYTES } from '../files/fileLimit.ts';
import { privateFoldersOf } from '../files/privateFolders.ts';
import { openConsentLedger } from './consentLedger.ts';
import { createExecRequests } from './execRequests.ts';
import type { LocalExecutor, LocalExecutorOptions, OriginExecutor } from './executorContract.ts';
import type { ExecutorRequest } from './executorRequest.ts';
import { handleFileRequest } from './fileRequests.ts';
import type { InFlight } from './inFlight.ts';
import { createMessagesRequests } from './messagesRequests.ts';
import { createPermissionGate } from './permissionGate.ts';
import { createPlatformTools, type PlatformTools } from './platformTools.ts';
import type { RequestOrigin } from './requestOrigin.ts';
import { handleToolRequest } from './toolRequests.ts';

interface Running {
  originKey: string;
  requestId: string;
  cancellation: AbortController;
}

export function createLocalExecutor(
  options: LocalExecutorOptions,
  { messages, toolSets }: PlatformTools = createPlatformTools(options),
): LocalExecutor {
  const { root, userData, maxFileBytes = DEFAULT_MAX_FILE_BYTES } = options;
  const terminalsFolder = terminalsFolderOf(root);
  const running = new Set<Running>();
  let isClosed = false;

  const ledger = openConsentLedger(userData);
  // Old marks only take up room, and a daemon may run for weeks.
  const pruning = createPollingPolicy({ name: 'consent-marks', intervalMs: DAY_MS }).start(() =>
    ledger.pruneStarts().catch(() => {}),
  );
  const gateDeps = { userData, terminalsFolder, ledger, isRetired: () => isClosed || options.isRetired() };
  const privateFolders = privateFoldersOf(options);
  const execs = createExecRequests(root, maxFileBytes, privateFolders, options.instruments);
  const handleMessagesOp = createMessagesRequests({
    messages,
    maxFileBytes,
    messagesCapabilities: () => readCurrentDeviceSwitches(userData).messages,
  });

  function serve(
    request: Exclude<ExecutorRequest, { kind: 'cancel' | 'retire-approval' }>,
    inFlight: InFlight,
  ) {
    if (request.kind === 'exec') return execs.handleExecRequest(request, inFlight);
    if (request.kind === 'messages-op') return handleMessagesOp(request, inFlight);
    if (request.kind === 'local-tool') return handleToolRequest(request, inFlight, toolSets);
    return handleFileRequest(request, inFlight, { ...options, privateFolders, maxFileBytes });
  }

  const forOrigin = (origin: RequestOrigin): OriginExecutor => ({
    async handle(request, respond) {
      const gate = createPermissionGate(gateDeps, origin);
      if (request.kind === 'retire-approval') return gate.retire(request.approvalId);
      if (request.kind === 'cancel') {
        for (const { originKey, requestId, cancellation } of running)
          if (originKey === origin.key && requestId === request.requestId) cancellation.abort();
        return;
      }
      const entry = {
        originKey: origin.key,
        requestId: request.requestId,
        cancellation: new AbortController(),
      };
      running.add(entry);
      try {
        await serve(request, { origin, gate, respond, signal: entry.cancellation.signal });
      } finally {
        running.delete(entry);
      }
    },
  });

  return {
    forOrigin,
    root,
    terminalsFolder,
    computerLabel: options.computerLabel?.trim() || hostname().trim() || 'this computer',
    messages: messages ?? { available: false },
    async localTools(accountScope) {
      const lists = await Promise.all(toolSets.map((set) => set.localTools(accountScope)));
      return {
        computerUse: lists.flatMap((list) => list.computerUse ?? []),
        device: lists.flatMap((list) => list.device ?? []),
      };
    },
    deviceToolOffersAppConsent: (toolId) =>
      toolSets.some((set) => set.offers(toolId) && set.consentApp(toolId)),
    localToolHelperName: () => toolSets.map((set) => set.localToolHelperName?.()).find(Boolean),
    async close() {
      isClosed = true;
      pruning.dispose();
      for (const { cancellation } of running) cancellation.abort();
      await Promise.allSettled([
        execs.close(),
        messages?.close(),
        ...toolSets.map(async (set) => set.close?.()),
      ]);
    },
  };
}
