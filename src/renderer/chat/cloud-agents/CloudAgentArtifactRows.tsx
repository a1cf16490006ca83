import type { CloudAgentArtifact } from '../../../contracts/coordinator/cloudAgents.ts';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { type Attachment, isTile } from '../../media/attachment.ts';
import { FileAttachmentChip } from '../../media/files/FileAttachmentChip.tsx';
import { useOpenLightbox } from '../../media/MediaSurface.tsx';
import { MediaTile } from '../../media/tiles/MediaTile.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import './artifactRows.css';
import { text } from './messages.ts';

const TILE_PX = 136;

const attachmentOf = ({ path, boxPath, sizeBytes }: CloudAgentArtifact): Attachment => {
  const name = path.slice(path.lastIndexOf('/') + 1);
  return { source: boxPath, name, kind: fileKindOf(path), alt: name, byteSize: sizeBytes };
};

/** What a run has left behind: pictures and films side by side, and other files below them. */
export function CloudAgentArtifactRows({ artifacts }: { artifacts: readonly CloudAgentArtifact[] }) {
  const say = useTranslate();
  const openLightbox = useOpenLightbox();
  const attachments = artifacts.map(attachmentOf);
  const items = attachments.filter(isTile);
  return (
    <div className="tamb-agent-artifact-rows" role="group" aria-label={say(text.artifacts)}>
      {items.length > 0 && (
        <div className="tamb-agent-artifact-rows__tiles">
          {items.map((item, startIndex) => (
            <MediaTile
              key={item.source}
              attachment={item}
              edgePx={TILE_PX}
              onOpen={() => openLightbox({ items, startIndex })}
            />
          ))}
        </div>
      )}
      {attachments
        .filter((attachment) => !isTile(attachment))
        .map(({ source, name, byteSize }) => (
          <FileAttachmentChip key={source} filePath={source} name={name} byteSize={byteSize} />
        ))}
    </div>
  );
}
