import { failureOf } from './errorReplies.ts';
import type { ExecutorRequest, LocalToolCall } from './executorRequest.ts';
import type { LocalToolOutcome } from './executorResponse.ts';
import { CANCELLED, type InFlight } from './inFlight.ts';
import { askForApp, type LocalToolSet, type ToolRun } from './toolSet.ts';

type ToolRequest = Extract<ExecutorRequest, { kind: 'local-tool' }>;

function toolRunOf(
  { requestId, call: { approvalId } }: ToolRequest,
  { origin, gate, signal, respond }: InFlight,
): ToolRun {
  return {
    origin,
    signal,
    receivedAtMs: Date.now(),
    permissionPending: (reason) => void respond({ kind: 'local-tool-permission-pending', requestId, reason }),
    permissionGranted: () =>
      void respond({ kind: 'local-tool-accepted', requestId, permissionGranted: true }),
    refusal: () => (signal.aborted ? CANCELLED : gate.isDeviceToolBlocked(approvalId)),
    decideAppUse: (bundleId) =>
      gate.decide({
        requestId,
        approvalId,
        authorization: 'none',
        describes: { action: 'use-app', target: bundleId, recipient: bundleId },
      }),
    spendSendApproval: async (target) =>
      approvalId ? gate.spendMailSend(approvalId, target) : { kind: 'missing' },
  };
}

/** The outcome of a call that may not go ahead. */
function deviceToolConsent(
  tools: LocalToolSet,
  { toolId }: LocalToolCall,
  run: ToolRun,
): LocalToolOutcome | undefined {
  const refusal = run.refusal();
  if (refusal !== undefined) return { status: 'failed', error: refusal };
  const app = tools.consentApp(toolId);
  if (!app) return undefined;
  const hasFreshGrant = tools.takeFreshGrant?.(toolId) ?? false;
  const verdict = run.decideAppUse(app.bundleId);
  if (verdict.kind === 'refused') return { status: 'failed', error: verdict.reason };
  return verdict.kind === 'ask' && !hasFreshGrant ? askForApp(app) : undefined;
}

export async function handleToolRequest(
  request: ToolRequest,
  inFlight: InFlight,
  toolSets: readonly LocalToolSet[],
): Promise<void> {
  const { requestId, call } = request;
  const { respond } = inFlight;
  const tools = toolSets.find((set) => set.offers(call.toolId));
  if (!tools) return respond(failureOf(request, `This computer has no "${call.toolId}" tool.`));
  const run = toolRunOf(request, inFlight);
  await respond({ kind: 'local-tool-accepted', requestId });
  try {
    const outcome = deviceToolConsent(tools, call, run) ?? (await tools.run(call, run));
    await respond({ kind: 'local-tool-result', requestId, outcome });
  } catch (error) {
    await respond(failureOf(request, error));
  }
}
