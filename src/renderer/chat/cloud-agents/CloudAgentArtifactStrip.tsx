import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { CloudAgentArtifactRows } from './CloudAgentArtifactRows.tsx';

/** The files that a cloud agent's own message names. */
export function CloudAgentArtifactStrip({ entry }: { entry: SendMessageEntry }) {
  const { cloudAgentArtifacts: artifacts = [], author, id } = entry;
  if (artifacts.length === 0 || author?.kind !== 'cloud-agent') return null;
  return (
    <div data-entry-id={id} data-find-skip="card">
      <CloudAgentArtifactRows artifacts={artifacts} />
    </div>
  );
}
