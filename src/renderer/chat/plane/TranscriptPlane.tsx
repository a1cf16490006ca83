import {
  type FocusEvent,
  type KeyboardEvent,
  useCallback,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { LiveLabelContext } from '../chips/liveLabel.ts';
import { launchIn } from '../cloud-agents/launches.ts';
import { useClient } from '../../client/useClient.tsx';
import { selectWholeText } from '../../platform/behaviours/selectWholeText.ts';
import { FrameViewportContext } from '../../platform/content-frame/frameViewport.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { KitVisuallyHidden } from '../../platform/overlays/announcer.tsx';
import { isEditableField } from '../../platform/input/textFields.ts';
import { copySelectedRows } from '../copy/copySelection.ts';
import { useWarmEntryAssets } from '../markdown/warmEntryAssets.ts';
import { keyScrollDirection } from '../scroller/input/scrollListeners.ts';
import type { ScrollerHost } from '../scroller/scrollerHost.ts';
import { stageMarkers } from '../stage/markers.ts';
import { text } from './messages.ts';
import { rowChurnReport } from './models/rowChurnReport.ts';
import { CardFactsContext, CardWidthContext } from '../cards/message/useCardFacts.ts';
import { usePlaneRows } from './models/usePlaneRows.ts';
import { useSteadyEntries } from './models/useSteadyEntries.ts';
import { OlderPageNotice } from './OlderPageNotice.tsx';
import type { TranscriptPlaneProps } from './planeProps.ts';
import { PlaneRows } from './PlaneRows.tsx';
import { SelectionKeeper } from './selection/selectionKeeper.ts';
import { selectWithinSides } from './selection/selectWithinSides.ts';
import { useFirstLayout } from './switching/useFirstLayout.ts';
import './transcriptPlane.css';
import { columnVariables } from './viewport/planeColumn.ts';
import { useFollowRequests } from './viewport/useFollowRequests.ts';
import { useOlderPages } from './viewport/useOlderPages.ts';
import { usePlaneHandle } from './viewport/usePlaneHandle.ts';
import { usePlaneScroller } from './viewport/usePlaneScroller.ts';
import { useRoomAbove } from './viewport/useRoomAbove.ts';

/** The conversation from top to bottom, of which only the rows near the view are mounted. */
export const TranscriptPlane = (props: TranscriptPlaneProps) => <Plane key={props.planeKey} {...props} />;

/** React also passes on the events of what a row draws through a portal. */
const isOwn = ({ currentTarget, target }: FocusEvent) => currentTarget.contains(target);

const rowIdOf = (element: Element) => element.closest<HTMLElement>('[data-row-id]')?.dataset.rowId ?? null;

/** What a row opens lives only while the row is mounted, so the row counts as focused while the focus is in there. */
const OPENED = `[${stageMarkers.stage}], [data-component="popover-positioner"]`;

const leavesRow = (event: FocusEvent) =>
  isOwn(event) &&
  event.relatedTarget?.closest(OPENED) === null &&
  rowIdOf(event.relatedTarget) !== rowIdOf(event.target);

/** An element that scrolls within a row keeps the End key for itself. */
const isEndKey = ({ key, target, currentTarget, nativeEvent }: KeyboardEvent) =>
  key === 'End' &&
  keyScrollDirection(nativeEvent) !== undefined &&
  (target === currentTarget || (target instanceof Element && target.matches('.tamb-row')));

function Plane(props: TranscriptPlaneProps) {
  const { planeKey, snapshot, indicator, isCovered = false } = props;
  const say = useTranslate();
  const [root, setRoot] = useState<HTMLElement | null>(null);
  const [viewport, setViewport] = useState<HTMLElement | null>(null);
  const [selection] = useState(() => new SelectionKeeper());
  // The focused row stays mounted, or scrolling away would drop the focus.
  const [focusedRowId, setFocusedRowId] = useState<string | null>(null);
  const [writtenRowId, setWrittenRowId] = useState<string | null>(null);
  const onFocus = (event: FocusEvent) => {
    if (!isOwn(event)) return;
    const rowId = rowIdOf(event.target);
    setFocusedRowId(rowId);
    if (isEditableField(event.target)) setWrittenRowId(rowId);
    else if (rowId !== writtenRowId) setWrittenRowId(null);
  };

  const [roomAbovePx, setRoomAbovePx] = useState(0);
  const rows = usePlaneRows(props, { viewport, roomAbovePx });
  const hasRows = rows.models.length > 0;
  // Rows are reported ahead of the engine's own effect, while the engine still has the layout of the previous ones.
  const engine = useRef<ScrollerHost>(null);
  const reportChurn = useEffectEvent((fold: typeof rows.fold) => {
    const report =
      props.onRowChurn && rowChurnReport(fold, rows.reason, engine.current?.snapshot.geometry ?? null);
    if (report) props.onRowChurn?.(report);
  });
  useLayoutEffect(() => reportChurn(rows.fold), [rows.fold]);

  const { scroller, spacerRef } = usePlaneScroller({
    planeKey,
    rows,
    selection,
    focusedRowId,
    isWritingInRow: focusedRowId !== null && focusedRowId === writtenRowId,
    root,
    viewport,
  });
  const latestOnLeft = useRef(props.onUnreadLineLeft);
  useLayoutEffect(() => {
    engine.current = scroller;
    latestOnLeft.current = props.onUnreadLineLeft;
  });
  const onUnreadLineLeft = useCallback(() => latestOnLeft.current?.(), []);

  const makeScrollable = useRoomAbove(scroller, { roomAbovePx, setRoomAbovePx });
  const handle = usePlaneHandle(scroller, { props, rows, viewport, makeScrollable });
  useEffect(() => (viewport ? selectWithinSides(viewport) : undefined), [viewport]);
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  const onKeyDown = (event: KeyboardEvent) => {
    selectWholeText(event, { isMac });
    if (!isEndKey(event)) return;
    // The browser goes to where the end was when the key was pressed, and a reply has grown by then.
    event.preventDefault();
    handle.scrollToBottom();
  };
  useFollowRequests(planeKey, snapshot.entries, handle.scrollToBottom);
  useWarmEntryAssets(useSteadyEntries(snapshot.entries));
  const isSeekingPlace = useOlderPages(scroller, planeKey, snapshot);
  useFirstLayout({
    scope: props.firstLayoutScope,
    planeKey,
    scroller,
    viewport,
    hasRows,
    waitsOnContent: () => (!hasRows && snapshot.loadState === 'loading') || isSeekingPlace(),
    countCloudAgentCards: () => snapshot.entries.filter((entry) => launchIn(entry) !== null).length,
  });

  return (
    <div ref={setRoot} className="tamb-plane" style={columnVariables} data-covered={isCovered || undefined}>
      {/* The titles of its cards stand below this one. */}
      <KitVisuallyHidden as="h2">{say(text.transcript)}</KitVisuallyHidden>
      <div
        ref={setViewport}
        className="tamb-scroller__viewport tamb-transcript"
        role="log"
        // What is new is announced as a whole, and not word by word.
        aria-live="off"
        aria-label={say(text.transcript)}
        tabIndex={0}
        onFocus={onFocus}
        onKeyDown={onKeyDown}
        onBlur={(event) => leavesRow(event) && setFocusedRowId(null)}
      >
        {!hasRows && <div className="tamb-transcript__column">{props.empty}</div>}
        <div
          ref={spacerRef}
          className="tamb-scroller__spacer tamb-transcript__column"
          onCopy={copySelectedRows}
        >
          <CardFactsContext value={rows.cardFacts}>
            <CardWidthContext value={rows.widthPx}>
              <LiveLabelContext value={isCovered}>
                <FrameViewportContext value={viewport}>
                  <PlaneRows
                    {...{ scroller, selection, focusedRowId, onUnreadLineLeft }}
                    models={rows.engineRows}
                    sendStates={snapshot.sendStates}
                    staleWidgetIds={rows.staleWidgetIds}
                    indicator={indicator?.view}
                    released={rows.released}
                    enteringIds={props.enteringIds}
                    onEntered={props.onEntered}
                  />
                </FrameViewportContext>
              </LiveLabelContext>
            </CardWidthContext>
          </CardFactsContext>
        </div>
      </div>
      {(snapshot.isOlderPageFailed || snapshot.isSearchPaused) && (
        <OlderPageNotice
          scroller={scroller}
          hasFailed={snapshot.isOlderPageFailed}
          onLoad={() => reportOutcome('older-page', snapshot.loadOlder('scroll'))}
        />
      )}
      {props.children}
    </div>
  );
}
