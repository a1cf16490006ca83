import { use, useEffect, useMemo, useRef, useState } from 'react';
import { stageMarkers } from '../../chat/stage/markers.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { useShellRegion } from '../../platform/overlays/shellRegion.ts';
import { UpdatePill } from '../../updates/lateViews.tsx';
import { BonfireGiftEntry } from '../../usage/referral/BonfireGift.tsx';
import { AccountMenu } from '../account-menu/AccountMenu.tsx';
import { SIDEBAR_COLUMN_ID } from '../layout/sidebarTransition.ts';
import { createBotActions } from './actions/botActions.ts';
import { createSectionActions } from './actions/sectionActions.ts';
import { createPacedRows } from './previewPace.ts';
import { PinDropZone } from './drag/DropZones.tsx';
import { LazyMarketplaceControl } from './LazyMarketplaceControl.ts';
import { AgentList } from './list/AgentList.tsx';
import { ListNotices } from './list/ListStatus.tsx';
import { useSidebarContents } from './list/sidebarContents.ts';
import type { DeveloperActions } from './menus/RowMenuItems.tsx';
import { text } from './sections/messages.ts';
import './sidebar.css';
import { SidebarContext, useSidebarInteraction } from './sidebarContext.ts';
import {
  SelectionActions,
  SidebarRailNewGroup,
  SidebarTop,
  type SidebarTopProps,
  UnreadFilterNote,
} from './SidebarControls.tsx';
import { createSidebarState } from './sidebarState.ts';
import { SidebarResizeHandle, useSidebarWidth } from '../layout/sidebarWidth.tsx';
import { TasksControl, useTasksPlacement } from './threads/lazyThreads.tsx';

const SidebarOverlays = lazyModule(() => import('./SidebarOverlays.tsx')).component(
  (module) => module.SidebarOverlays,
);

export interface SidebarProps extends SidebarTopProps {
  developer?: DeveloperActions | undefined;
}

/** The user's Bots and group chats, and what can be done with them. */
export function Sidebar(props: SidebarProps) {
  const client = useClient();
  const texts = useTexts();
  const showToast = useShowToast();
  const [state] = useState(createSidebarState);
  const [rows] = useState(() => createPacedRows(client.displayedRoster, client.clock));
  useEffect(() => rows.follow(), [rows]);
  const parts = useMemo(() => {
    const deps = { client, state, texts, showToast };
    return {
      rows: rows.snapshots,
      state,
      bots: createBotActions(deps),
      sections: createSectionActions(deps),
    };
  }, [client, state, texts, showToast, rows]);
  return (
    <SidebarContext value={parts}>
      <SidebarColumn {...props} />
    </SidebarContext>
  );
}

function SidebarColumn({ developer, ...top }: SidebarProps) {
  const say = useTranslate();
  const element = useRef<HTMLElement>(null);
  const [isInUse, setIsInUse] = useState(false);
  const contents = useSidebarContents();
  const hasSelection = useSidebarInteraction(({ selectedIds }) => selectedIds.size > 0);
  // A name can't be typed in the rail.
  const width = useSidebarWidth({ needsRoom: useSidebarInteraction(({ renaming }) => renaming !== null) });
  const { isRail } = width;
  const openCustomize = use(ShellActionsContext)?.openCustomize;
  const hasTasksRow = useTasksPlacement() === 'bottom' && !isRail;
  const Top = isRail ? SidebarRailNewGroup : SidebarTop;
  return (
    <>
      <nav
        ref={element}
        id={SIDEBAR_COLUMN_ID}
        className="tamb-agents-sidebar"
        aria-label={say(text.bots)}
        data-presentation={isRail ? 'rail' : 'expanded'}
        style={{ width: width.widthPx }}
        {...{ [stageMarkers.outsideRegion]: '' }}
        {...useShellRegion('sidebar')}
        onPointerMove={() => setIsInUse(true)}
        onFocus={() => setIsInUse(true)}
      >
        {hasSelection ? <SelectionActions isRail={isRail} /> : <Top {...top} />}
        <PinDropZone />
        {!isRail && <UnreadFilterNote />}
        <AgentList contents={contents} isRail={isRail} />
        <ListNotices agents={contents.agents} />
        {hasTasksRow && <TasksControl place="bottom" />}
        {!isRail && openCustomize && <LazyMarketplaceControl place="bottom" onOpen={openCustomize} />}
        <div className="tamb-agents-sidebar__foot-line" data-rail={isRail || undefined}>
          {isRail && <BonfireGiftEntry placement="rail" />}
          {isRail && <UpdatePill isRail />}
          <AccountMenu />
          {!isRail && <UpdatePill isRail={false} />}
          {!isRail && <BonfireGiftEntry placement="footer" />}
        </div>
        <SidebarResizeHandle {...width} />
      </nav>
      {isInUse && <SidebarOverlays sidebar={element} contents={contents} developer={developer} />}
    </>
  );
}
