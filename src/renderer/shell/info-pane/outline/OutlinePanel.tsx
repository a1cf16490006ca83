import { useCallback, useEffect, useId, useState } from 'react';
import { createResource } from '../../../../foundation/resources/resource.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { ReadStatus } from '../../../client/reads/ReadStatus.tsx';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { InfoPaneEmptyView, InfoPaneTabEmptyCopy } from '../../../platform/app-kit/info-pane/emptyStates.tsx';
import { SidePanel } from '../../../platform/app-kit/info-pane/SidePanel.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import type { SidePanelProps } from '../../layout/SidePanels.tsx';
import { text } from '../messages.ts';
import '../infoPane.css';
import { createHeightsStore, type HeightsStore } from './heightsStore.ts';
import { OutlineDetailSection, type OutlineDetailSectionProps, OutlinePanelTabs } from './OutlineParts.tsx';

/** Read again whenever the Bot has said something. */
function useOutline(id: string) {
  const { source, roster } = useClient();
  const [outline] = useState(() =>
    createResource({
      name: 'conversation-outline',
      read: (signal) => source.getConversationOutline({ id }, { signal }),
    }),
  );
  const lastMessageId = useStoreSelector(
    roster.snapshots,
    ({ agentsById }) => agentsById.get(id)?.lastMessageId,
  );
  useEffect(() => void outline.refresh(), [outline, lastMessageId]);
  useEffect(() => outline.reset, [outline]);
  return { state: useStore(outline.snapshots), retry: () => void outline.refresh() };
}

interface MeasuredSectionProps extends OutlineDetailSectionProps {
  id: string;
  sizes: HeightsStore;
}

/** Switching tabs mounts the rows anew. They keep their room until the browser draws them. */
function MeasuredSection({ id, sizes, ...section }: MeasuredSectionProps) {
  const [px] = useState(() => sizes.heights.get().get(id));
  const attach = useCallback((element: Element | null) => sizes.attach(id, element), [sizes, id]);
  const style = px === undefined ? undefined : { containIntrinsicBlockSize: `auto ${px}px` };
  return <OutlineDetailSection ref={attach} style={style} {...section} />;
}

/** A Bot's whole conversation as plain rows, with what the chat leaves out. */
export function OutlinePanel({ agentId, agentName, onClose }: SidePanelProps) {
  const say = useTranslate();
  const id = useId();
  const { state, retry } = useOutline(agentId);
  const [selectedId, select] = useState('all');
  const [sizes] = useState(createHeightsStore);
  const rows = shownValue(state) ?? [];
  const kinds = [...new Set(rows.map(({ kind }) => kind))];
  const tabs = (['all', ...kinds] as const).map((kind) => ({ id: kind, label: say(text[kind]) }));
  const title = say(text.outlineOf, { name: agentName ?? agentId });

  const body = () => {
    if (rows.length > 0)
      return rows
        .filter(({ kind }) => selectedId === 'all' || kind === selectedId)
        .map((row) => (
          <MeasuredSection
            key={row.id}
            id={row.id}
            sizes={sizes}
            label={say(text[row.kind])}
            text={row.text}
          />
        ));
    if (state.status === 'loading')
      return <ReadStatus read="conversation-outline" size="panel" state="loading" reservesRetry={false} />;
    if (state.status === 'ready' || state.status === 'empty')
      return <InfoPaneEmptyView text={say(text.outlineEmpty)} />;
    const again = (
      <Button size="sm" variant="secondary" onClick={retry}>
        {say(text.retry)}
      </Button>
    );
    return <InfoPaneTabEmptyCopy action={again}>{say(text.outlineFailed)}</InfoPaneTabEmptyCopy>;
  };
  return (
    <SidePanel title={title} closeLabel={say(text.closeOutline)} onClose={onClose}>
      <OutlinePanelTabs
        label={title}
        {...{ tabs, selectedId }}
        idPrefix={id}
        panelId={id}
        onSelect={select}
      />
      <div id={id} role="tabpanel" tabIndex={0} aria-label={title} className="tamb-info-pane__scroller">
        <div className="tamb-info-pane__body">{body()}</div>
      </div>
    </SidePanel>
  );
}
