import type { PublicBotTemplate } from '../../../contracts/host/botTemplates.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';

/** The making of a Bot from a link. After a failure it keeps the Bot's id: the Bot may be there all the same. */
export type ImportAttempt =
  { kind: 'creating'; agentId: string } | { kind: 'failed'; agentId: string; error: unknown };

export type BotTemplateImports = ReturnType<typeof createTemplateImports>['store'];

/** What template links lead to, by share id. A link is read anew each time that it is opened. */
export function createTemplateImports({ desktop, clock }: Pick<ModuleDeps, 'desktop' | 'clock'>) {
  const reads = createKeyedResource<PublicBotTemplate>({
    name: 'bot-template-imports',
    lifetime: 'watched',
    clock,
    read: (shareId) => desktop.getPublicBotTemplate({ shareId }),
  });
  const cell = createCell<ReadonlyMap<string, ImportAttempt>>(new Map(), { name: 'bot-template-attempts' });
  const put = (shareId: string, attempt: ImportAttempt) =>
    cell.update((old) => new Map(old).set(shareId, attempt));
  const remove = (shareId: string) =>
    cell.update((old) => new Map(old.entries().filter(([id]) => id !== shareId)));
  const attempts: CellView<ReadonlyMap<string, ImportAttempt>> = cell;
  /** The Bots' ids from cleared failures, so that a later try makes no second Bot. */
  const triedIds = new Map<string, string>();

  return {
    store: {
      stateFor: reads.snapshotsFor,
      watch: reads.watch,
      retry: reads.refresh,
      attempts,
      /** The new Bot's id; null if it is already being made. */
      beginCreate(shareId: string): string | null {
        const last = cell.get().get(shareId);
        if (last?.kind === 'creating') return null;
        const agentId = last?.agentId ?? triedIds.get(shareId) ?? crypto.randomUUID();
        put(shareId, { kind: 'creating', agentId });
        return agentId;
      },
      markFailed(shareId: string, agentId: string, error: unknown): void {
        if (cell.get().get(shareId)?.agentId === agentId) put(shareId, { kind: 'failed', agentId, error });
      },
      completeCreate(shareId: string): void {
        triedIds.delete(shareId);
        remove(shareId);
      },
      /** Forgets a failure that the user has seen. */
      clearAttempt(shareId: string): void {
        const last = cell.get().get(shareId);
        if (last?.kind !== 'failed') return;
        triedIds.set(shareId, last.agentId);
        remove(shareId);
      },
    },
    lifecycle: combineLifecycles(reads, {
      reset() {
        triedIds.clear();
        cell.set(new Map());
      },
    }),
  };
}
