import { randomUUID } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import type { LocalToolAction } from '../../../foundation/local-tools/actions.ts';
import { createApprovalRecorder } from '../../../foundation/local-tools/approvals.ts';
import { localToolConsentPaths } from '../../../foundation/local-tools/consentFiles.ts';
import { scratchFolder } from '../../files/testing/scratchFolder.ts';
import type { ExecutorRequest } from '../executorRequest.ts';
import type { ExecutorResponse } from '../executorResponse.ts';
import { createLocalExecutor } from '../localExecutor.ts';
import type { PlatformTools } from '../platformTools.ts';
import type { RequestOrigin } from '../requestOrigin.ts';

export const ADA: RequestOrigin = { key: 'backend:ada', accountScope: 'ada', serverAuthoritative: false };
export const BOB: RequestOrigin = { key: 'backend:bob', accountScope: 'bob', serverAuthoritative: false };

export const consented = (approvalId?: string) => ({
  requestId: randomUUID(),
  approvalId,
  authorization: 'none' as const,
});

/** The real executor over real files, with the host's own way to record approvals. Ada is the active account. */
export function executorBench(tools: PlatformTools = { toolSets: [] }) {
  const folder = scratchFolder({
    'home/notes.txt': 'notes',
    'home/data/app/settings.json': '{}',
    'outside/secret': 'secret',
  });
  const root = join(folder, 'home');
  const userData = join(root, 'data/app');
  const paths = localToolConsentPaths(userData);
  const approvals = createApprovalRecorder(paths.approvalsPath, realClock);
  let isSignedOut = false;
  const start = () => {
    const options = {
      root,
      userData,
      stateFolder: join(root, 'state'),
      aiToolConfigDirs: {},
      maxFileBytes: 3_000_000,
    };
    const started = createLocalExecutor({ ...options, isRetired: () => isSignedOut }, tools);
    onTestFinished(() => started.close());
    return started;
  };
  let executor = start();

  return {
    root,
    paths,
    approvals,
    restart: () => void (executor = start()),
    signOut: () => void (isSignedOut = true),
    setSettings: (settings: object) =>
      writeFileSync(
        join(userData, 'settings.json'),
        JSON.stringify({ activeAccountScope: 'ada', ...settings }),
      ),
    approve(action: LocalToolAction, target: string, { accountScope } = ADA): string {
      const id = randomUUID();
      approvals.record({ id, action, target, accountScope });
      return id;
    },
    async ask(
      request: ExecutorRequest,
      origin = ADA,
      onResponse?: () => Promise<unknown>,
    ): Promise<ExecutorResponse[]> {
      const responses: ExecutorResponse[] = [];
      await executor.forOrigin(origin).handle(request, async (response) => {
        responses.push(response);
        await onResponse?.();
      });
      return responses;
    },
  };
}
export type ExecutorBench = ReturnType<typeof executorBench>;
