import { useEffect, useMemo, useRef, useState } from 'react';
import type { DocumentShare } from '../../../contracts/host/library.ts';
import { DOCUMENT_NOT_FOUND } from '../../../contracts/host/library.ts';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';

export type DocumentLoadState =
  | { kind: 'idle' | 'loading' }
  | {
      kind: 'ready';
      share: DocumentShare | null;
      /** Each load has a number of its own. */
      loadId: number;
      canEdit: boolean;
      /** When the copy was read, if one stands in for a document out of reach. */
      copiedAtMs?: number;
    }
  | { kind: 'error'; isGone: boolean };

export interface DocumentLoad {
  load: DocumentLoadState;
  request(): void;
  reset(): void;
  /** The share was changed here. A read that began before that can't bring the old one back. */
  noteShareChanged(share: DocumentShare): void;
}

/** Reads the document and the right to edit it at the same time. A later request makes the answers to earlier ones void. */
export function useDocumentLoad(locator: DocumentLocator, groupChatId?: string): DocumentLoad {
  const client = useClient();
  const [load, setLoad] = useState<DocumentLoadState>({ kind: 'idle' });
  const generations = useRef({ last: 0, guard: createStaleGuard() });
  const { storeId, documentId } = locator;

  const commands = useMemo(() => {
    const { desktop, documentCopies, documentTexts } = client;
    const of = { storeId, documentId };
    const text = documentTexts.textOf(of);
    let changed: { share: DocumentShare; duringLoad: number } | null = null;

    /** A quiet read that fails leaves what is shown. */
    async function read(loadId: number, isStale: () => boolean, isQuiet = false): Promise<void> {
      let canEdit = false;
      desktop.getDocumentEditRight({ locator: of }).then(
        (right) => {
          if (isStale() || !right.canEdit) return;
          canEdit = true;
          setLoad((now) =>
            now.kind === 'ready' && now.loadId === loadId && now.copiedAtMs === undefined
              ? { ...now, canEdit }
              : now,
          );
        },
        // The document shows all the same, and can be read.
        () => {},
      );
      try {
        const snapshot = await text.read(groupChatId);
        if (isStale()) return;
        const share = changed && changed.duringLoad >= loadId ? changed.share : snapshot.share;
        setLoad({ kind: 'ready', share, loadId, canEdit });
      } catch (error) {
        const isGone = error instanceof ClientError && error.failure.code === DOCUMENT_NOT_FOUND;
        if (isStale() || (isQuiet && !isGone)) return;
        captureError(error, { area: 'document-read', level: 'warning' });
        if (isGone) documentCopies.forget(of);
        const copy = isGone ? null : await documentCopies.find(of);
        if (isStale()) return;
        if (!copy) return setLoad({ kind: 'error', isGone });
        text.takeCopy(copy);
        setLoad({ kind: 'ready', share: null, loadId, canEdit: false, copiedAtMs: copy.readAtMs });
      }
    }

    return {
      request() {
        const { guard } = generations.current;
        guard.invalidate();
        setLoad({ kind: 'loading' });
        void read(++generations.current.last, guard.watch());
      },
      requestQuietly() {
        const { guard } = generations.current;
        guard.invalidate();
        void read(++generations.current.last, guard.watch(), true);
      },
      reset() {
        generations.current.guard.invalidate();
        setLoad({ kind: 'idle' });
      },
      noteShareChanged(share: DocumentShare) {
        changed = { share, duringLoad: generations.current.last };
        setLoad((now) => (now.kind === 'ready' ? { ...now, share } : now));
      },
    };
  }, [client, storeId, documentId, groupChatId]);

  useEffect(() => {
    const { guard } = generations.current;
    return () => guard.invalidate();
  }, []);
  const { requestQuietly, ...others } = commands;
  const isOutOfReach = load.kind === 'ready' ? load.copiedAtMs !== undefined : load.kind === 'error';
  useEffect(
    () => (isOutOfReach ? client.documentCopies.subscribeReconnects(requestQuietly) : undefined),
    [client, isOutOfReach, requestQuietly],
  );
  return { load, ...others };
}
