import { use, useEffect, useEffectEvent } from 'react';
import type { McpServerSummary } from '../../contracts/host/connectors.ts';
import { ShellActionsContext } from '../client/shellActions.ts';
import { useClient } from '../client/useClient.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './plugin-detail/messages.ts';
import { IfChangesNeedNoApproval } from './plugin-detail/ChangesWithoutApprovalNote.tsx';

/** Adds a note to the toast of a connected server: Bots may change things there without a question. */
export const ChangesWithoutApprovalNews = ({ server }: { server: McpServerSummary }) => (
  <IfChangesNeedNoApproval server={server}>
    <Note server={server} />
  </IfChangesNeedNoApproval>
);

function Note({ server: { id, name } }: { server: McpServerSummary }) {
  const say = useTranslate();
  const { ends } = useClient().connectorSignIns;
  const openReference = use(ShellActionsContext)?.openReference;
  const add = useEffectEvent(() =>
    ends.addNote(id, {
      description: say(text.changesUnasked),
      ...(openReference && {
        action: { label: say(text.seeTools), onPress: () => openReference({ kind: 'mcp-server', id }, name) },
      }),
    }),
  );
  useEffect(() => add(), [id]);
  return null;
}
