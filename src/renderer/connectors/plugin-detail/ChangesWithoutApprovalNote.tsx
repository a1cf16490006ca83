import { phraseGap } from '../../../foundation/messages/joinPhrasePieces.ts';
import type { ReactNode } from 'react';
import type { McpServerSummary, McpServerTool } from '../../../contracts/host/connectors.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import './frame.css';
import { text } from './messages.ts';
import { changeNoteOf, hasToolLevels, useToolLevels } from './toolLevels.ts';

interface IfChangesNeedNoApprovalProps {
  server: McpServerSummary;
  children: ReactNode;
}

/** Draws its children while Bots may change something at the server without a question. */
export function IfChangesNeedNoApproval(props: IfChangesNeedNoApprovalProps) {
  const { id, status } = props.server;
  const { mcp } = useClient();
  const isWanted = status === 'connected' && hasToolLevels(id);
  const tools = useStoreSelector(isWanted ? mcp.serverToolsSnapshotsFor(id) : noTools, shownValue);
  return tools ? <IfToolsGoUnasked {...props} tools={tools} /> : null;
}

function IfToolsGoUnasked({
  server,
  tools,
  children,
}: IfChangesNeedNoApprovalProps & { tools: readonly McpServerTool[] }) {
  const levels = useToolLevels(server, tools);
  return levels.isKnown && changeNoteOf(levels, tools) === text.changesUnasked ? children : null;
}

const noTools: CellView<ReadState<readonly McpServerTool[]>> = createCell({ status: 'empty' });

interface ChangesWithoutApprovalNoteProps {
  server: McpServerSummary;
  onOpenTools?: (() => void) | undefined;
}

/** Tells a user who has just added a server that Bots may change things there without a question, if they may. */
export function ChangesWithoutApprovalNote({ server, onOpenTools }: ChangesWithoutApprovalNoteProps) {
  const { say, locale } = useTexts();
  return (
    <IfChangesNeedNoApproval server={server}>
      <small>
        {say(text.changesUnasked)}
        {phraseGap(locale)}
        {onOpenTools && (
          <button type="button" className="tamb-plugins-detail__link" onClick={onOpenTools}>
            {say(text.seeTools)}
          </button>
        )}
      </small>
    </IfChangesNeedNoApproval>
  );
}
