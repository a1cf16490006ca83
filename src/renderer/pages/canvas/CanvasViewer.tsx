import { useMemo } from 'react';
import type { PageViewerProps } from '../../chat/links/pageLinks.tsx';
import { CardStage } from '../../chat/stage/CardStage.tsx';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { CanvasShareControl } from '../sharing/CanvasShareControl.tsx';
import { CanvasPage } from './CanvasPage.tsx';
import { CanvasPageHeader } from './CanvasPageHeader.tsx';
import { useOpenedReport } from '../useOpenedReport.ts';
import { useCanvasPage } from './useCanvasPage.ts';

/** A canvas over the conversation, as links open it. */
export function CanvasViewer(props: PageViewerProps) {
  const { title, groupChatId, surface, onClose } = props;
  const { storeId, id } = props.locator;
  const agentId = useStoreSelector(useClient().selection.snapshots, ({ currentAgentId }) => currentAgentId);
  const locator = useMemo(
    () =>
      storeId
        ? ({ kind: 'store', storeId, canvasId: id } as const)
        : ({ kind: 'active-user-store', canvasId: id } as const),
    [storeId, id],
  );
  useOpenedReport({
    ref: { artifactType: 'canvas', canvasId: id },
    surface,
    inGroupChat: groupChatId !== undefined,
  });
  const page = useCanvasPage({ locator, title, groupChatId, agentId });
  return (
    <CardStage
      title={page.stageTitle.title}
      header={({ titleId, dismiss }) => (
        <CanvasPageHeader {...page} titleId={titleId} dismiss={dismiss}>
          <CanvasShareControl locator={locator} title={page.stageTitle.title} />
        </CanvasPageHeader>
      )}
      onClose={onClose}
    >
      <CanvasPage page={page} />
    </CardStage>
  );
}
