import { type KeyboardEvent, use, useId, useLayoutEffect, useRef, useState } from 'react';
import { clamp } from '../../../foundation/clamp.ts';
import { AGENT_PANE_TABS, type AgentPaneTab } from '../../../foundation/model/bots/agentPane.ts';
import { taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { focusOpenComposer } from '../../chat/composer/intake/fillComposer.ts';
import { type AgentRow, canRename } from '../../client/roster/agentRow.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { INFO_PANE_ID } from '../../client/shellActions.ts';
import { INFO_PANE_WIDTH, LEAST_CHAT_WIDTH } from '../../client/ui-state/columnWidths.ts';
import { useInfoPaneLayout, useInfoPaneTab } from '../../client/ui-state/useUiState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useHasMeetingsTab } from '../../meetings/useBotMeetings.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { PanelPlacementContext } from '../../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneTabs } from '../../platform/app-kit/info-pane/InfoPaneTabs.tsx';
import { InfoPanePreviewLayer } from '../../platform/app-kit/info-pane/previews.tsx';
import { InfoPaneViewBody } from '../../platform/app-kit/info-pane/sections.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { isComposingKey } from '../../platform/input/composingKey.ts';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useShellRegion } from '../../platform/overlays/shellRegion.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { ContentWidthContext } from '../layout/ContentWidthSensor.tsx';
import { PaneResizeHandle } from '../layout/PaneResizeHandle.tsx';
import { InfoPaneGate } from './InfoPaneGate.tsx';
import { text } from './messages.ts';
import { OpenPaneViewContext, type PaneView } from './paneViews.ts';
import '../../platform/app-kit/info-pane/paneFrame.css';
import './infoPane.css';
import { infoPaneEntries } from './sections.ts';
import { SettingsView } from './SettingsView.tsx';
import { usePassingPane } from './usePassingPane.ts';
import { followView, type ShownView } from './viewFocus.ts';

const TemplateActions = lazyModule(
  () => import('../../bots/templates/menus/TemplateActionsMenu.tsx'),
).component((module) => module.TemplateActions);

/** Beside an open thread the pane is in activity mode: its overview is the way to the Bot's other work. */
function InfoPaneTabTitle({ tab }: { tab: AgentPaneTab }) {
  const say = useTranslate();
  const isActivity = useStoreSelector(
    useClient().selection.snapshots,
    ({ currentSessionId }) => taskOfSession(currentSessionId) !== null,
  );
  if (tab !== 'overview') return say(text[tab]);
  return say(isActivity ? text.activity : text.about);
}

/** The details of a Bot or group: beside the chat, or over it where there is no room for both. */
export function InfoPane({ agentId, isOverChat }: { agentId: string; isOverChat: boolean }) {
  usePassingPane(isOverChat);
  const say = useTranslate();
  const agent = useAgentRow(agentId);
  const layout = useInfoPaneLayout();
  // Stored when the drag ends.
  const [dragged, setDragged] = useState<number | null>(null);
  const mostWidth = (use(ContentWidthContext) ?? innerWidth) - LEAST_CHAT_WIDTH;
  const width = isOverChat
    ? INFO_PANE_WIDTH.usual
    : clamp(dragged ?? layout.width, INFO_PANE_WIDTH.least, mostWidth);
  const endResize = () => {
    if (dragged !== null) layout.setWidth(width);
    setDragged(null);
  };
  return (
    <aside
      id={INFO_PANE_ID}
      className="tamb-info-pane"
      aria-label={say(text.details)}
      data-over-chat={isOverChat || undefined}
      style={{ width }}
      {...useShellRegion('info-pane')}
    >
      <PanelPlacementContext value={isOverChat ? 'anchored' : null}>
        {agent && <PaneContent key={agentId} agent={agent} />}
      </PanelPlacementContext>
      {!isOverChat && (
        <PaneResizeHandle
          {...{ width, mostWidth }}
          label={say(text.resize)}
          leastWidth={INFO_PANE_WIDTH.least}
          onResize={setDragged}
          onResizeEnd={endResize}
        />
      )}
    </aside>
  );
}

function PaneContent({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const id = useId();
  const client = useClient();
  const { infoPaneRequest, setInfoPaneOpen } = client.uiState;
  const pending = useStore(infoPaneRequest);
  const request = pending?.agentId === agent.id ? pending : null;
  const [opened, setOpened] = useState<PaneView>('overview');
  if (request && opened !== (request.section ?? 'overview')) setOpened(request.section ?? 'overview');
  const view = canRename(agent) ? opened : 'overview';

  const hasMeetings = useHasMeetingsTab(agent);
  const entries = infoPaneEntries.filter(
    (entry) => (entry.tab !== 'meetings' || hasMeetings) && (entry.isShownFor?.(agent) ?? true),
  );
  const tabs = AGENT_PANE_TABS.filter((one) => entries.some((entry) => entry.tab === one));
  const { tab: wantedTab, setTab } = useInfoPaneTab(agent.id);
  const tab = tabs.includes(wantedTab) ? wantedTab : 'overview';
  const hasTabs = view === 'overview' && tabs.length > 1;

  // An event can tell of a Bot before its record has come. Its settings would show, and could be saved, as empty.
  const isUnread = agent.name === '' && agent.createdAt === 0;
  const container = useRef<HTMLDivElement>(null);
  const lastView = useRef<ShownView | null>(null);
  useLayoutEffect(() => {
    if (container.current?.dataset.view === view)
      lastView.current = followView(container.current, lastView.current, request);
    if (request) infoPaneRequest.set(null);
  }, [view, request, infoPaneRequest]);

  const close = () => {
    setInfoPaneOpen(false);
    focusOpenComposer(client);
  };
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    // Keys of a dialog or a menu that was opened from here bubble through too.
    const isOwn = event.target instanceof Node && event.currentTarget.contains(event.target);
    if (event.key !== 'Escape' || event.defaultPrevented || !isOwn || isComposingKey(event.nativeEvent))
      return;
    event.preventDefault();
    if (view === 'overview') close();
    else setOpened('overview');
  };

  return (
    <div className="tamb-info-pane__content" role="presentation" onKeyDown={onKeyDown}>
      <div className="tamb-info-pane__header">
        {view !== 'overview' && (
          <span className="tamb-info-pane__back">
            <IconButton
              icon="arrow-left"
              rounded
              size="lg"
              aria-label={say(text.back)}
              onClick={() => setOpened('overview')}
            />
          </span>
        )}
        <KitText as="h2" level="body2" weight="semibold" truncate>
          {view === 'overview' ? (
            <InfoPaneTabTitle tab={tab} />
          ) : (
            say(agent.isGroup ? text.groupSettings : text.settings)
          )}
        </KitText>
        {view === 'overview' && !agent.isGroup && <TemplateActions agent={agent} />}
        <IconButton
          icon="x"
          rounded
          size="lg"
          aria-label={say(text.close)}
          data-toggles={INFO_PANE_ID}
          onClick={close}
        />
      </div>
      {hasTabs && (
        <InfoPaneTabs
          label={say(text.details)}
          tabs={tabs.map((value) => ({
            value,
            label: <InfoPaneTabTitle tab={value} />,
            tabId: `${id}-${value}`,
            panelId: id,
          }))}
          value={tab}
          onSelect={setTab}
        />
      )}
      <div
        id={id}
        className="tamb-info-pane__scroller"
        {...(hasTabs && { role: 'tabpanel', 'aria-labelledby': `${id}-${tab}` })}
      >
        <div ref={container} key={view} className="tamb-info-pane__body" data-view={view}>
          <OpenPaneViewContext value={setOpened}>
            <InfoPanePreviewLayer>
              <InfoPaneGate isGated isPending={isUnread}>
                <InfoPaneViewBody>
                  {view === 'settings' ? (
                    <SettingsView agent={agent} />
                  ) : (
                    entries.map(
                      ({ tab: home, Section }, at) => home === tab && <Section key={at} agent={agent} />,
                    )
                  )}
                </InfoPaneViewBody>
              </InfoPaneGate>
            </InfoPanePreviewLayer>
          </OpenPaneViewContext>
        </div>
      </div>
    </div>
  );
}
