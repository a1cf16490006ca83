import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { type ConnectorCall, readCanvasFrameMessage } from '../../../contracts/bridges/canvasMessages.ts';
import type { PageTitleChange } from '../../../contracts/host/mainEdgeEvents.ts';
import { canvasPageMessage } from '../../../foundation/frames/canvasFrame.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import type { ContentFrameHandle } from '../../platform/content-frame/openContentFrame.ts';
import { createFrameTouches } from '../../platform/content-frame/frameTouches.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { isOfferedPress, offeredChords } from '../../platform/input/offeredChords.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { notePressInFrame } from '../../platform/stray-input/pressesInFrames.ts';
import { arePinned } from '../frames/runtimePins.ts';
import { loadRuntimeSources } from '../frames/runtimeSources.ts';
import { pageConnectorCallText } from './connectorCalls.ts';
import { createFrameRequests } from './frameRequests.ts';
import { text } from './messages.ts';
import { pressKeyOf } from './pressKeys.ts';
import type { CanvasPageState } from './useCanvasPage.ts';

/** The parts of a view that are needed to answer its canvas. */
export interface CanvasTalk
  extends Pick<CanvasPageState, 'target' | 'frameRef' | 'shown' | 'setShown' | 'noteEngaged' | 'noteTyped'> {
  design: Pick<CanvasPageState['design'], 'noteMounted' | 'take' | 'follow'>;
  find: Pick<CanvasPageState['find'], 'open' | 'resend' | 'takeResults'>;
}

function createTouches() {
  const touchKey = crypto.randomUUID();
  const isUserActive = () => navigator.userActivation.isActive;
  return { touchKey, touches: createFrameTouches({ nowMs: Date.now, isUserActive, key: touchKey }) };
}

/**
 * Does what a canvas asks for, as far as it may. Anything that acts outside the canvas needs the user's own press
 * inside it, and each press runs one tool or routine.
 */
export function useCanvasMessages(page: CanvasTalk) {
  const { target, frameRef, design, find, shown, setShown, noteEngaged, noteTyped } = page;
  const { locator, groupChatId, agentId } = target;
  const { canvasId } = locator;
  const { desktop, automations, canvasShare, pagePresses, pageTitles } = useClient();
  const texts = useTexts();
  const showToast = useShowToast();
  const [{ answer, clear }] = useState(createFrameRequests);
  const [{ touchKey, touches }] = useState(createTouches);
  useEffect(() => clear, [clear]);
  /** Holds only for the document that the frame has now. */
  const lacksWebGl = useRef(false);
  const topPx = useRef(0);
  const chords = useStore(offeredChords);
  const tellChords = useCallback(
    () => frameRef.current?.post({ type: canvasPageMessage('chords'), chords }),
    [frameRef, chords],
  );
  useEffect(tellChords, [tellChords]);

  const refresh = (
    frame: Pick<ContentFrameHandle, 'post'> | null,
    sourceIds: readonly string[],
    how: { now: boolean; areNew?: true },
  ) =>
    answer(async () => {
      const values = await desktop.refreshCanvasSources({ locator, sourceIds: [...sourceIds], ...how });
      frame?.post({ type: canvasPageMessage('data'), values });
    });
  const noteNewData = useEffectEvent((changed: PageTitleChange['page'], sourceIds: readonly string[]) => {
    if (changed.kind === 'canvas' && changed.canvasId === canvasId)
      refresh(frameRef.current, sourceIds, { now: false, areNew: true });
  });
  useEffect(() => pageTitles.subscribeDataChanges(noteNewData), [pageTitles]);

  const callConnector = async ({ connector, tool, arguments: args, instruction, result }: ConnectorCall) => {
    const key = pressKeyOf({ canvasId, connector, tool });
    // A second press would run it twice.
    if (pagePresses.pressOf(pagePresses.snapshots.get(), key)?.phase === 'calling') return;
    const pressId = crypto.randomUUID();
    pagePresses.begin(key, { pressId, ...(instruction && { instruction }) });
    const outcome = await desktop
      .runCanvasConnectorAction({
        locator,
        connector,
        tool,
        arguments: args,
        slot: result?.slot ?? `${connector}.${tool}`,
        value: result?.value ?? null,
        ...(agentId !== null && { agentId }),
        pressId,
      })
      .catch((error: unknown) => {
        captureError(error, { area: 'canvas-connector-call', level: 'warning' });
        return 'failed' as const;
      });
    pagePresses.settle(key, pressId, outcome);
    if (outcome === 'failed')
      showToast({ kind: 'error', text: pageConnectorCallText(texts, { outcome }, connector) });
  };

  const runRoutine = async (automationId: string) => {
    if (agentId === null) return;
    try {
      await automations.runNow({ agentId, automationId });
      showToast({ kind: 'success', text: texts.say(text.routineStarted) });
    } catch (error) {
      showToast({ kind: 'error', text: texts.say(text.routineFailed) });
      throw error;
    }
  };

  return (data: unknown, frame: ContentFrameHandle): void => {
    const message = readCanvasFrameMessage(data);
    if (!message) return undefined;
    // While the user is writing, a press in the frame leaves the focus with the field.
    const isByHand = frame.hasFreshGesture() || touches.isFresh();
    switch (message.kind) {
      case 'document':
        touches.documentStarted();
        lacksWebGl.current = false;
        frame.post({ type: canvasPageMessage('touch-key'), key: touchKey });
        return tellChords();
      case 'touch':
        // Otherwise the content could take the focus.
        if (message.key === touchKey) notePressInFrame(frame.element);
        return touches.record(message);
      case 'engaged':
        return noteEngaged();
      case 'typed':
        return noteTyped();
      case 'scrolled':
        topPx.current = message.topPx;
        return;
      case 'mounted':
        setShown({ kind: 'shown' });
        if (topPx.current > 0) frame.post({ type: canvasPageMessage('place'), topPx: topPx.current });
        // The canvas may also have loaded itself anew.
        design.noteMounted();
        return find.resend();
      case 'failed':
        // A canvas that is already shown can't take itself away.
        if (shown.kind !== 'loading') return undefined;
        if (message.reason === 'deleted') canvasShare.noteDeleted(locator);
        return setShown(
          message.reason === 'broken' && lacksWebGl.current ? { kind: 'failed', reason: 'no-3d' } : message,
        );
      case 'escape':
        return frame.passEscape();
      case 'webgl-refused':
        return;
      case 'webgl-missing':
        lacksWebGl.current = true;
        return;
      case 'find-request':
        // The search field takes the focus, and the canvas learns what is typed there.
        if (frame.hasFocus()) find.open();
        return;
      case 'find-results':
        return find.takeResults(message);
      case 'design-selection':
        if (isByHand) design.take(message.selection);
        return;
      case 'design-rects':
        return design.follow(message.rects);
      case 'host-shortcut':
        if (message.touchKey === touchKey && isOfferedPress(message)) frame.passKey(message);
        return;
      case 'runtimes-request':
        return answer(async () => {
          const { runtimes, pins } = message;
          const sources = await loadRuntimeSources(runtimes);
          const isServed = !pins || (await arePinned(sources, pins));
          frame.post({
            type: canvasPageMessage('runtimes'),
            ...(isServed ? { outcome: 'loaded', sources } : { outcome: 'refused' }),
          });
        });
      case 'asset-request': {
        const { name } = message;
        const give = (file: { bytes: Uint8Array; type: string } | null) =>
          frame.post({ type: canvasPageMessage('asset'), assets: { [name]: file } });
        const read = async () => {
          const room = groupChatId === undefined ? {} : { groupChatId };
          const { bytes, contentType } = await desktop.readCanvasAsset({ locator, name, ...room });
          give({ bytes, type: contentType });
        };
        return answer(() =>
          read().catch((error: unknown) => {
            give(null);
            throw error;
          }),
        );
      }
      case 'refresh-sources':
        return refresh(frame, message.sources, { now: isByHand });
      case 'open-link':
        if (isByHand) reportOutcome('canvas-link', desktop.openCanvasLink({ url: message.url }));
        return;
      case 'run-routine':
        if (touches.take('tool')) reportOutcome('canvas-routine', runRoutine(message.automationId));
        return;
      case 'run-connector-tool':
        if (touches.take('tool')) void callConnector(message);
    }
  };
}
