import { useState } from 'react';
import type { CanvasLocator } from '../../../contracts/host/pages.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { CanvasShareRecord } from '../../client/library/canvasShare.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { text } from '../messages.ts';
import type { StageTitle } from '../PageTitle.tsx';

export function useCanvasStageTitle(
  locator: CanvasLocator,
  fallback: string,
  share: CellView<ReadState<CanvasShareRecord>>,
): StageTitle {
  const { desktop, canvasShare } = useClient();
  const say = useTranslate();
  const showToast = useShowToast();
  const [turns] = useState(createTaskQueue);
  const { title, canRename } = useStoreSelector(share, (state) => {
    const record = shownValue(state);
    return { title: record?.title || fallback, canRename: record?.share?.canRename === true };
  });
  if (!canRename) return { title, rename: null };
  return {
    title,
    rename: {
      reportsFailure: true,
      async rename(draft) {
        try {
          // In turn, so that the last title is the one that stays.
          const renamed = await turns.run(() => desktop.renameCanvas({ locator, title: draft }));
          canvasShare.handleFor(locator).patch({ title: renamed.title });
        } catch (error) {
          showToast({ kind: 'error', text: say(text.notRenamed) });
          // The canvas may be gone.
          void canvasShare.handleFor(locator).refresh();
          throw error;
        }
      },
    },
  };
}
