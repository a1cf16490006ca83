import { useEffect, useMemo, useState } from 'react';
import type { EntryOfKind } from '../../../card-formats/transcriptEntry.ts';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { EntryCardFrame, EntryRowShell } from '../../chat/entry-views/shell/EntryRowShell.tsx';
import { entryTimestampOf } from '../../chat/rows/entryTraits.ts';
import type { OpenedMcpApp } from '../../client/integrations/mcpApps.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSurface } from '../../platform/app-kit/surface/KitSurface.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useCardServers, useCardSource } from '../chat-card/cardSource.ts';
import { mcpAppFrameGlobals } from './appGlobals.ts';
import { McpAppFrame } from './McpAppFrame.tsx';
import { text } from './messages.ts';
import { McpAppFrameHeader, McpAppNotice } from './parts.tsx';

type Shown = { kind: 'opening' } | OpenedMcpApp | { kind: 'failed' } | { kind: 'ended' };

/** The result of a connector's tool as an app of its own. */
export function McpAppEntryView({ entry, agentId }: CardViewProps<EntryOfKind<'mcp-app'>>) {
  const say = useTranslate();
  const { mcpApps } = useClient();
  const { sessionId } = useTranscriptInteractions();
  const { id, resourceUri, serverIdentifier } = entry;
  const { toolCallId = id, toolName = '', toolArgumentsJson, toolResultJson } = entry;
  const card = useMemo(() => ({ agentId, sessionId, entryId: id }), [agentId, sessionId, id]);
  const call = useMemo(
    () => ({ toolCallId, toolName, toolArgumentsJson, toolResultJson }),
    [toolCallId, toolName, toolArgumentsJson, toolResultJson],
  );
  const [shown, setShown] = useState<Shown>({ kind: 'opening' });
  const [attempt, setAttempt] = useState(0);

  useEffect(() => {
    let hasLeft = false;
    const show = (next: Shown) => hasLeft || setShown(next);
    mcpApps.open(card, resourceUri, mcpAppFrameGlobals(call)).then(show, (error: unknown) => {
      captureError(error, { area: 'mcp-app', level: 'warning' });
      show({ kind: 'failed' });
    });
    return () => {
      hasLeft = true;
    };
  }, [mcpApps, card, resourceUri, call, attempt]);

  const servers = useCardServers(useCardSource(agentId, sessionId));
  const server = servers?.find((row) => row.serverIdentifier === serverIdentifier);
  const name = server?.name ?? say(text.app);
  const retry = () => {
    setShown({ kind: 'opening' });
    setAttempt((before) => before + 1);
  };
  const notice =
    shown.kind === 'refused' ? (
      <McpAppNotice text={say(text.unavailable)} detail={shown.refusal} />
    ) : (
      (shown.kind === 'failed' || shown.kind === 'ended') && (
        <>
          <McpAppNotice text={say(shown.kind === 'ended' ? text.ended : text.unavailable)} />
          <Button size="sm" variant="secondary" onClick={retry}>
            {say(text.retry)}
          </Button>
        </>
      )
    );
  return (
    <EntryRowShell entry={entry}>
      <EntryCardFrame className="tamb-mcp-app-entry" variant="widget" timestampMs={entryTimestampOf(entry)}>
        <KitSurface surface="elevated" aria-label={name} aria-busy={shown.kind === 'opening' || undefined}>
          <McpAppFrameHeader connector={{ name, logoUrl: server?.logoUrl, url: server?.url }}>
            {shown.kind === 'opened' && (
              <McpAppFrame
                card={card}
                call={call}
                app={shown}
                title={say(text.frame, { name })}
                onEnded={() => setShown({ kind: 'ended' })}
              />
            )}
            {notice && <div className="tamb-mcp-app__failure">{notice}</div>}
          </McpAppFrameHeader>
        </KitSurface>
      </EntryCardFrame>
    </EntryRowShell>
  );
}
