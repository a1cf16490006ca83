import { useEffect, useMemo, useRef, useState } from 'react';
import type { McpAppCard, OpenedMcpApp } from '../../client/integrations/mcpApps.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useClient } from '../../client/useClient.tsx';
import { forwardWheelToCard } from '../../platform/content-frame/frameWheel.ts';
import { ContentFrame } from '../../platform/content-frame/ContentFrame.tsx';
import type { ContentFrameHandle } from '../../platform/content-frame/openContentFrame.ts';
import { captureError } from '../../platform/errorReports.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { notePressInFrame } from '../../platform/stray-input/pressesInFrames.ts';
import { useResolvedTheme } from '../../platform/theme/useResolvedTheme.ts';
import { createMcpAppActivationGate } from './activationGate.ts';
import { REFUSED, type RequestAnswer } from './answerRequest.ts';
import { type ToolCallTexts, toolInputOf, toolResultOf } from './appGlobals.ts';
import { USUAL_HEIGHT_PX } from './appHeight.ts';
import { callAppTool } from './callAppTool.ts';
import { mcpAppHostContext, type McpAppToolName } from './hostContext.ts';
import { type McpAppFrameAction, readMcpAppFrameMessage } from './readMessage.ts';
import './mcpApp.css';

export interface McpAppFrameProps {
  card: McpAppCard;
  call: ToolCallTexts & McpAppToolName;
  app: Extract<OpenedMcpApp, { kind: 'opened' }>;
  title: string;
  onEnded(): void;
}

/** The frame of a connector's app, and the page's side of its protocol. */
export function McpAppFrame({ card, call, app, title, onEnded }: McpAppFrameProps) {
  const { mcpApps } = useClient();
  const { locale } = useTexts();
  const theme = useResolvedTheme();
  const openLink = useLinkOpener();
  const frame = useRef<ContentFrameHandle>(null);
  const [heightPx, setHeightPx] = useState(USUAL_HEIGHT_PX);
  const gate = useMemo(
    () =>
      createMcpAppActivationGate({
        nowMs: Date.now,
        isUserActive: () => navigator.userActivation.isActive,
        bridgeKey: app.activationKey,
      }),
    [app.activationKey],
  );

  const send = (message: object) => frame.current?.post({ jsonrpc: '2.0', ...message });
  const answer = (given: RequestAnswer) =>
    send(
      given.kind === 'respond'
        ? { id: given.id, result: given.result }
        : { id: given.id, error: { code: given.code, message: given.message } },
    );

  // Apps follow the chat's theme, also when that changes.
  const isStarted = useRef(false);
  useEffect(() => {
    if (!isStarted.current) return;
    const { styles } = mcpAppHostContext(call, theme, locale);
    frame.current?.post({
      jsonrpc: '2.0',
      method: 'ui/notifications/host-context-changed',
      params: { theme, styles },
    });
  }, [call, theme, locale]);

  const act = (action: McpAppFrameAction, of: ContentFrameHandle) => {
    switch (action.kind) {
      case 'resize':
        return setHeightPx(action.heightPx);
      case 'wheel':
        return forwardWheelToCard(of.element, action);
      case 'frame-document':
        isStarted.current = false;
        return gate.documentStarted();
      case 'frame-activation':
        // Otherwise, an app could take the focus.
        if (action.key === app.activationKey) notePressInFrame(of.element);
        return gate.record(action);
      case 'start':
        isStarted.current = true;
        send({ method: 'ui/notifications/tool-input', params: { arguments: toolInputOf(call) } });
        send({ method: 'ui/notifications/tool-result', params: toolResultOf(call) ?? { content: [] } });
        return undefined;
      case 'open-link':
        openLink(action.url);
        return answer({ kind: 'respond', id: action.id, result: {} });
      case 'call-tool':
        callAppTool(action, gate, (wanted) => mcpApps.callTool(card, wanted)).then(
          answer,
          (error: unknown) => {
            captureError(error, { area: 'mcp-app-tool', level: 'warning' });
            answer({
              kind: 'reject',
              id: action.id,
              code: REFUSED,
              message: 'The tool gave no answer. It may have worked all the same.',
            });
          },
        );
        return undefined;
      case 'respond':
      case 'reject':
        return answer(action);
    }
  };

  return (
    <div className="tamb-mcp-app__place" style={{ height: heightPx }}>
      <ContentFrame
        ref={frame}
        address={app.address}
        title={title}
        onLost={onEnded}
        onMessage={(message, of) => {
          const context = {
            // Working out the colours costs a layout, and most messages don't ask for them.
            getHostContext: () => mcpAppHostContext(call, theme, locale),
            isFrameActivated: gate.mayOpenLink,
          };
          for (const action of readMcpAppFrameMessage(message, context)) act(action, of);
        }}
      />
    </div>
  );
}
