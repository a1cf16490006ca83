import { use } from 'react';
import type { SendMessageEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { LaunchedRun } from '../../../cloud-agents/LaunchedRun.tsx';
import { launchOf } from '../../../cloud-agents/launches.ts';
import type { CardViewProps } from '../../../entry-views/pieces/cardRoutes.tsx';
import { EntryRowShell } from '../../../entry-views/shell/EntryRowShell.tsx';
import { ChatContentContext } from '../../../selection/ChatContentSurface.tsx';

/** A run that a Bot has started by itself. Several in a row share a card. */
export default function MivrenAgentCard({ entry }: CardViewProps<SendMessageEntry>) {
  const isCompact = use(ChatContentContext)?.isCompactCloudAgentCards;
  const run = <LaunchedRun launch={launchOf(entry)} />;
  return isCompact ? run : <EntryRowShell entry={entry}>{run}</EntryRowShell>;
}
