import { useEffect, useState } from 'react';
import { canvasPageMessage } from '../../../foundation/frames/canvasFrame.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import type { ContentFrameHandle } from '../../platform/content-frame/openContentFrame.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { loadRuntimeSources } from '../frames/runtimeSources.ts';
import { pageConnectorCallText } from './connectorCalls.ts';
import { type ConnectorCall, readCanvasFrameMessage } from './frameMessages.ts';
import { createFrameRequests } from './frameRequests.ts';
import { text } from './messages.ts';
import { pressKeyOf } from './pressKeys.ts';
import type { CanvasPageState } from './useCanvasPage.ts';

/** What a canvas needs of its view to be answered. */
export interface CanvasTalk extends Pick<CanvasPageState, 'target' | 'frameRef' | 'shown' | 'setShown'> {
  design: Pick<CanvasPageState['design'], 'take' | 'follow' | 'takeShortcut'>;
  find: Pick<CanvasPageState['find'], 'open' | 'resend' | 'takeResults'>;
}

/** Does what a canvas asks for, as far as it may. Whatever acts outside of it needs the user's own press in it. */
export function useCanvasMessages(page: CanvasTalk) {
  const { target, frameRef, design, find, shown, setShown } = page;
  const { locator, groupChatId, agentId } = target;
  const { canvasId } = locator;
  const { desktop, automations, canvasShare, pagePresses, pageTitles } = useClient();
  const texts = useTexts();
  const showToast = useShowToast();
  const [{ answer, clear }] = useState(createFrameRequests);
  useEffect(() => clear, [clear]);

  const refresh = (
    frame: Pick<ContentFrameHandle, 'post'> | null,
    sourceIds: readonly string[],
    now: boolean,
  ) =>
    answer(async () => {
      const values = await desktop.refreshCanvasSources({ locator, sourceIds: [...sourceIds], now });
      frame?.post({ type: canvasPageMessage('data'), values });
    });
  useEffect(
    () =>
      pageTitles.subscribeDataChanges((changed, sourceIds) => {
        if (changed.kind === 'canvas' && changed.canvasId === canvasId)
          refresh(frameRef.current, sourceIds, false);
      }),
    // oxlint-disable-next-line react-hooks/exhaustive-deps
    [pageTitles, canvasId, desktop],
  );

  const callConnector = async ({ connector, tool, arguments: args, result }: ConnectorCall) => {
    const key = pressKeyOf({ canvasId, connector, tool });
    // A second press would run it twice.
    if (pagePresses.pressOf(pagePresses.snapshots.get(), key)?.phase === 'calling') return;
    const pressId = crypto.randomUUID();
    pagePresses.begin(key, { pressId });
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
    const isByHand = frame.hasFreshGesture();
    switch (message.kind) {
      case 'mounted':
        if (shown.kind === 'shown') return undefined;
        setShown({ kind: 'shown' });
        return find.resend();
      case 'failed':
        // One that shows can't take itself away.
        if (shown.kind !== 'loading') return undefined;
        if (message.reason === 'deleted') canvasShare.noteDeleted(locator);
        return setShown(message);
      case 'escape':
        return frame.passEscape();
      case 'webgl-refused':
        return;
      case 'find-request':
        // The field takes the focus, and the canvas learns what is typed there.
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
        if (isByHand) design.takeShortcut(message.shortcut);
        return;
      case 'runtimes-request':
        return answer(async () => {
          const sources = await loadRuntimeSources(message.runtimes);
          frame.post({ type: canvasPageMessage('runtimes'), outcome: 'loaded', sources });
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
        return refresh(frame, message.sources, isByHand);
      case 'open-link':
        if (isByHand) reportOutcome('canvas-link', desktop.openCanvasLink({ url: message.url }));
        return;
      case 'run-routine':
        if (isByHand) reportOutcome('canvas-routine', runRoutine(message.run.automationId));
        return;
      case 'run-connector-tool':
        if (isByHand) void callConnector(message.call);
    }
  };
}
