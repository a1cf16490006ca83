import type { SendMessageEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { LaunchedRun } from '../../../cloud-agents/LaunchedRun.tsx';
import { launchOf } from '../../../cloud-agents/launches.ts';
import type { CardViewProps } from '../../../entry-views/pieces/cardRoutes.tsx';
import { EntryRowShell } from '../../../entry-views/shell/EntryRowShell.tsx';

/** A run that a Bot has started by itself. Several in a row share a card. */
export default function MivrenAgentCard({ entry }: CardViewProps<SendMessageEntry>) {
  return (
    <EntryRowShell entry={entry}>
      <LaunchedRun launch={launchOf(entry)} />
    </EntryRowShell>
  );
}
