import { useEffect, useMemo, useRef, useState } from 'react';
import { AgentPhotoOrMark } from '../avatars/AgentAvatar.tsx';
import { useOpenInPageStage } from '../chat/page-stage/useOpenInPageStage.ts';
import { useCardStage } from '../chat/stage/useCardStage.tsx';
import { fileKindOf } from '../../foundation/model/files/fileKinds.ts';
import { type AgentRow, isServerHosted } from '../client/roster/agentRow.ts';
import { isTeamBotSurface } from '../client/team/teamBotRules.ts';
import { useClient } from '../client/useClient.tsx';
import { useOpenFile } from '../media/files/useFileActions.ts';
import { MediaSurface, useOpenLightbox } from '../media/MediaSurface.tsx';
import { useInfoPaneArrivals } from '../platform/app-kit/info-pane/arrivals.ts';
import { InfoPaneTabEmptyCopy } from '../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPanePreviewLayer } from '../platform/app-kit/info-pane/previews.tsx';
import { InstantDismiss } from '../platform/ui-kit/floating/instantDismiss.ts';
import { reportOutcome } from '../platform/errorReports.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useNowMs } from '../platform/timing/useNowMs.ts';
import { type LibraryItem, mergeLibraryItems } from './items.ts';
import { groupByAge } from './ageGroups.ts';
import './library.css';
import { LibraryContext, type LibraryScope } from './libraryContext.ts';
import type { LibraryVisual } from './media/collectMedia.ts';
import { OlderHistoryPager } from './media/OlderHistoryPager.tsx';
import { text } from './messages.ts';
import { OpenedVisual } from './OpenedVisual.tsx';
import {
  LibraryBotFilesSection,
  LibraryGroupSection,
  LibraryPagesLoadingRow,
  LibrarySharedFilesSection,
} from './sections.tsx';
import { useSharedPage } from './pages/useSharedPage.tsx';
import { SiteView } from './sites/SiteView.tsx';
import type { LibraryApp } from './sites/libraryApps.ts';
import { useLibraryStoreFiles } from './storeFiles.ts';
import { LibraryTabChips } from './TabChips.tsx';
import { itemsOfTab, type LibraryTab, shownTabsOf } from './tabs.ts';
import { useLibrary } from './useLibrary.ts';

export interface LibraryPaneProps {
  agent: AgentRow;
  /** Otherwise the pane shows only the pages and media of the conversation. */
  isWhole: boolean;
}

/** What a Bot and its user have made and shared, each with a preview and a way to open it. */
export const LibraryPane = (props: LibraryPaneProps) => (
  <MediaSurface inRoom={props.agent.people !== undefined}>
    <InfoPanePreviewLayer isBesidePane>
      <Library {...props} />
    </InfoPanePreviewLayer>
  </MediaSurface>
);

/** How many items are checked for new ones, which come first. */
const MOST_ARRIVALS = 20;

function Library({ agent, isWhole }: LibraryPaneProps) {
  const container = useRef<HTMLDivElement>(null);
  const library = useLibrary(agent, container, isWhole);
  const { media, pins, items, pinnedItems, teamItems, arePagesLoading } = library;
  const nowMs = useNowMs();
  const [wantedTab, setTab] = useState<LibraryTab>('all');
  const tabs = shownTabsOf({ pins: pins.isOn, pages: library.hasPages, apps: library.hasApps });
  const tab = tabs.includes(wantedTab) ? wantedTab : 'all';

  const isSettled = media.isSettled && !arePagesLoading;
  const entering = useInfoPaneArrivals(
    items.slice(0, MOST_ARRIVALS).map(({ key }) => key),
    { isSettled, isVisible: true, placement: 'start' },
    media.transcriptKey,
  );
  const { open, stages } = useOpenItem(agent, items);
  const { share, dialog } = useSharedPage(items);
  /**
   * Set once a row has opened something. The row gets the focus back later, and its preview would stay over the chat.
   */
  const [isAway, setAway] = useState(false);
  const scope = useMemo<LibraryScope>(
    () => ({
      agent,
      nowMs,
      entering,
      pinOf: pins.rowPin,
      open(...args) {
        setAway(true);
        open(...args);
      },
      share,
    }),
    [agent, nowMs, entering, pins.rowPin, open, share],
  );
  const isEmpty = items.length + pinnedItems.length + teamItems.length === 0;
  const hasNothing = isEmpty && isSettled && !isServerHosted(agent);
  return (
    <LibraryContext value={scope}>
      <div
        ref={container}
        role="presentation"
        className="tamb-library"
        onPointerEnter={() => setAway(false)}
        onKeyDown={() => setAway(false)}
      >
        {isWhole && !hasNothing && <LibraryTabChips tabs={tabs} selected={tab} onSelect={setTab} />}
        <InstantDismiss value={isAway}>
          {tab === 'files' ? (
            <Files agent={agent} posted={items} isSettled={isSettled} />
          ) : (
            <Groups {...{ tab, library, agent, nowMs, isWhole }} />
          )}
        </InstantDismiss>
        {tab !== 'pinned' && <OlderHistoryPager key={media.transcriptKey} pages={media.olderPages} />}
      </div>
      {stages}
      {dialog}
    </LibraryContext>
  );
}

function Groups(props: {
  tab: Exclude<LibraryTab, 'files'>;
  library: ReturnType<typeof useLibrary>;
  agent: AgentRow;
  nowMs: number;
  /** Otherwise the pages stand before the rest, whatever their age. */
  isWhole: boolean;
}) {
  const { tab, library, agent, nowMs, isWhole } = props;
  const { media, items, pinnedItems, teamItems, arePagesLoading } = library;
  const say = useTranslate();
  const ofTab = useMemo(() => {
    if (tab === 'pinned') return [];
    const pinnedKeys = new Set(tab === 'all' ? pinnedItems.map(({ key }) => key) : []);
    return itemsOfTab(tab, items).filter(({ key }) => !pinnedKeys.has(key));
  }, [tab, items, pinnedItems]);
  const { page: pagesFirst = [], other = [] } = useMemo(
    () => Object.groupBy(ofTab, ({ kind }) => (kind === 'page' && !isWhole ? 'page' : 'other')),
    [ofTab, isWhole],
  );
  const groups = useMemo(() => groupByAge(other, nowMs), [other, nowMs]);

  if (tab === 'pinned')
    return (
      <LibraryGroupSection group={{ key: 'pinned', items: pinnedItems, emptyCopy: say(text.noPinned) }} />
    );
  const showsPages = tab === 'all' || tab === 'pages';
  const isLoadingPages = showsPages && arePagesLoading && !items.some(({ kind }) => kind === 'page');
  const shownPinned = tab === 'all' ? pinnedItems : [];
  const shownTeam = showsPages ? teamItems : [];
  const isEmpty = ofTab.length + shownPinned.length + shownTeam.length === 0;
  const { reads } = library;
  // Only failures are shown here.
  const onlyFailure = { value: () => null, loading: null };
  const failures = (
    <div className="tamb-library__failures">
      {showsPages && reads.pages.row(onlyFailure)}
      {showsPages && reads.teamPages.row(onlyFailure)}
      {(tab === 'all' || tab === 'links') && reads.docs.row(onlyFailure)}
    </div>
  );
  if (isEmpty && !isLoadingPages)
    return (
      <>
        {media.isSettled ? <Nothing agent={agent} /> : <Waiting />}
        {failures}
      </>
    );
  return (
    <>
      {shownPinned.length > 0 && <LibraryGroupSection group={{ key: 'pinned', items: shownPinned }} />}
      {isLoadingPages && (
        <LibraryGroupSection group={{ key: 'pages', items: [], status: <LibraryPagesLoadingRow /> }} />
      )}
      {pagesFirst.length > 0 && <LibraryGroupSection group={{ key: 'pages', items: pagesFirst }} />}
      {groups.map((group) => (
        <LibraryGroupSection key={`${tab} ${group.key}`} group={group} />
      ))}
      {!media.isSettled && ofTab.length === 0 && <Waiting />}
      {shownTeam.length > 0 && <LibraryGroupSection group={{ key: 'teamPages', items: shownTeam }} />}
      {failures}
    </>
  );
}

function Nothing({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  return (
    <div className="tamb-library__nothing">
      <AgentPhotoOrMark agent={agent} sizePx={56} />
      <InfoPaneTabEmptyCopy textStyle="body2">{say(text.empty)}</InfoPaneTabEmptyCopy>
    </div>
  );
}

const Waiting = () => (
  <div className="tamb-library__waiting" aria-hidden>
    {Array.from({ length: 4 }, (_, index) => (
      <span key={index}>
        <i />
        <i />
      </span>
    ))}
  </div>
);

function Files(props: { agent: AgentRow; posted: readonly LibraryItem[]; isSettled: boolean }) {
  const { agent, isSettled } = props;
  const posted = useMemo(() => itemsOfTab('files', props.posted), [props.posted]);
  const { personal, shared } = useLibraryStoreFiles(isServerHosted(agent) ? agent.id : null);
  return (
    <>
      {personal.row({
        loading: null,
        value: (storeFiles) =>
          storeFiles.length > 0 && (
            <LibraryGroupSection
              group={{ key: 'personal', items: mergeLibraryItems({ pages: [], media: [], storeFiles }) }}
            />
          ),
      })}
      {isTeamBotSurface(agent) && <LibrarySharedFilesSection files={shared} />}
      {isTeamBotSurface(agent) ? (
        posted.length > 0 && <LibraryBotFilesSection posted={posted} isSettled={isSettled} files={null} />
      ) : (
        <LibraryBotFilesSection posted={posted} isSettled={isSettled} files={shared} />
      )}
    </>
  );
}

type Staged = { kind: 'app'; app: LibraryApp } | { kind: 'visual'; visual: LibraryVisual };

/** Each kind of item has a large view of its own. Pictures and films share one, in the order of the lists. */
function useOpenItem(agent: AgentRow, items: readonly LibraryItem[]) {
  const { pageOverlay } = useClient();
  const openInPageStage = useOpenInPageStage('library');
  const pageOwner = pageOverlay.owner('library');
  useEffect(() => pageOwner.retain(), [pageOwner]);
  const openLightbox = useOpenLightbox();
  const openFile = useOpenFile();
  const stage = useCardStage<Staged>();

  const latest = useRef<LibraryScope['open']>(() => {});
  useEffect(() => {
    latest.current = (item, invoker) => {
      if (item.kind === 'page') {
        const { page } = item;
        const id = page.kind === 'canvas' ? page.canvasId : page.documentId;
        const target = { kind: page.kind, storeId: page.storeId, id };
        if (!openInPageStage(target, page.title, invoker)) pageOwner.show(page, invoker);
      }
      if (item.kind === 'app' || item.kind === 'visual') stage.open(item, invoker);
      if (item.kind !== 'media' || item.item.kind === 'link') return;
      if (item.item.kind === 'file') return reportOutcome('library-media', openFile(item.item));
      const { source } = item.item;
      const shown = items.flatMap((one) =>
        one.kind === 'media' && (one.item.kind === 'image' || one.item.kind === 'video') ? [one.item] : [],
      );
      const all = shown.some((one) => one.source === source) ? shown : [item.item];
      openLightbox({
        items: all.map((one) => ({ source: one.source, name: one.name, kind: fileKindOf(one.source) })),
        startIndex: all.findIndex((one) => one.source === source),
      });
    };
  });
  const open = useMemo<LibraryScope['open']>(
    () =>
      (...args) =>
        latest.current(...args),
    [],
  );
  const stages = stage.portal((staged, close) =>
    staged.kind === 'app' ? (
      <SiteView app={staged.app} agent={agent} onClose={close} />
    ) : (
      <OpenedVisual visual={staged.visual} onClose={close} />
    ),
  );
  return { open, stages };
}
