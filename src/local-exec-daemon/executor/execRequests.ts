import { stat } from 'node:fs/promises';
import { fromJsonString, toJson } from '@bufbuild/protobuf';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { lazy } from '../../foundation/lazy.ts';
import { onAbort } from '../../foundation/timing/abort.ts';
import {
  ExecClientControlMessageSchema,
  ExecClientMessageSchema,
  type ExecServerMessage,
  ExecServerMessageSchema,
} from '../../proto/duzaziru/v1/exec_protocol_pb.js';
import { createRequestContext, type Instruments } from '../exec/context.ts';
import { openOutputFiles } from '../shell/outputFiles.ts';
import { confineToLocalExecRoot, terminalsFolderOf } from '../files/confine.ts';
import { closeOrphanedStandIns } from '../sandbox/homeStandIn.ts';
import { removeOrphanedPlaceholders } from '../sandbox/placeholders.ts';
import { describeExecForApproval } from './approvalDescriptions.ts';
import { failureOf } from './errorReplies.ts';
import type { ExecutorRequest } from './executorRequest.ts';
import { CANCELLED, type InFlight } from './inFlight.ts';

type ExecRequest = Extract<ExecutorRequest, { kind: 'exec' }>;

/** A command that can't start has often lost its folder, which the error itself doesn't say. */
async function readCwdState({ message }: ExecServerMessage, root: string): Promise<string | undefined> {
  if (message.case !== 'shellStreamArgs' && message.case !== 'backgroundShellSpawnArgs') return undefined;
  return confineToLocalExecRoot(root, message.value.workingDirectory).then(
    (folder) =>
      stat(folder).then(
        (stats) => (stats.isDirectory() ? 'exists' : 'not_a_directory'),
        () => 'missing',
      ),
    () => undefined,
  );
}

export function createExecRequests(
  root: string,
  maxFileBytes: number,
  privateFolders: readonly string[],
  instruments?: Instruments,
) {
  const baseContext = createRequestContext('local-exec', instruments);
  const terminalsFolder = terminalsFolderOf(root);
  const outputFiles = openOutputFiles(terminalsFolder);
  closeOrphanedStandIns();
  removeOrphanedPlaceholders();
  let isBuilt = false;
  let lastExecId = 0;
  const getManager = lazy(async () => {
    isBuilt = true;
    const { buildLocalExecManager } = await import('../exec/buildLocalExecManager.ts');
    return buildLocalExecManager(root, maxFileBytes, { privateFolders, outputFiles });
  });

  async function handleExecRequest(
    request: ExecRequest,
    { origin, gate, signal, respond }: InFlight,
  ): Promise<void> {
    const { requestId, serverMessageJson } = request;
    const parsed = attemptSync(() =>
      fromJsonString(ExecServerMessageSchema, serverMessageJson, { ignoreUnknownFields: true }),
    );
    if (!parsed.ok) return respond(failureOf(request, parsed.error));
    // Parsed once: the object that is described is the object that runs.
    const message = parsed.value;
    const isOwnOutput = (path: string) => outputFiles.isOwnedBy(origin.accountScope, path);
    const use = { ...request, describes: describeExecForApproval(message, terminalsFolder, isOwnOutput) };
    const refusal = () => (signal.aborted ? CANCELLED : gate.isLocalUseBlocked(use));

    // The first check spares a refused request the wait for the runtime. The second covers what changes during that
    // wait.
    const early = refusal();
    if (early !== undefined) return respond(failureOf(request, early));
    const manager = await getManager();
    const late = refusal();
    if (late !== undefined) return respond(failureOf(request, late));

    message.id = ++lastExecId;
    const [context, cancel] = baseContext
      .withConsent(origin.accountScope, async () => (signal.aborted ? CANCELLED : gate.claimStart(use)))
      .withCancel();
    const cancellation = onAbort(signal, cancel);
    try {
      for await (const answer of manager.handle(context, message)) {
        if (answer.$typeName === 'duzaziru.v1.ExecClientMessage') {
          await respond({ kind: 'client', requestId, message: toJson(ExecClientMessageSchema, answer) });
          continue;
        }
        const cwdState = answer.message.case === 'throw' ? await readCwdState(message, root) : undefined;
        await respond({
          kind: 'control',
          requestId,
          message: toJson(ExecClientControlMessageSchema, answer),
          cwdState,
        });
      }
    } finally {
      cancellation.dispose();
      cancel();
    }
  }

  return {
    handleExecRequest,
    async close() {
      if (isBuilt) await (await getManager()).close();
    },
  };
}
