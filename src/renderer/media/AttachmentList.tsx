import { useState } from 'react';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { type Attachment, isTile, sameNameNumbersOf } from './attachment.ts';
import { attachmentMeasures, tileGridOf } from './attachmentLayout.ts';
import { FileAttachmentChip } from './files/FileAttachmentChip.tsx';
import { useOpenLightbox } from './MediaSurface.tsx';
import { text } from './messages.ts';
import { InlineAudio } from './players/InlineAudio.tsx';
import { MediaTile } from './tiles/MediaTile.tsx';
import './tiles/tiles.css';

export interface AttachmentListProps {
  attachments: readonly Attachment[];
}

/** Exactly as high as `attachmentsHeight` says. */
export function AttachmentList({ attachments }: AttachmentListProps) {
  const say = useTranslate();
  const tiles = attachments.filter(isTile);
  const files = attachments.filter((attachment) => !isTile(attachment));
  const numbers = sameNameNumbersOf(files);
  return (
    <div
      className="tamb-attachments"
      role="group"
      aria-label={say(text.attachments)}
      style={{ gap: attachmentMeasures.gapPx }}
    >
      {tiles.length > 0 && <Tiles attachments={tiles} />}
      {files.map((file, index) => (
        <FileLine key={`${index}:${file.source}`} file={file} sameNameNumber={numbers[index]} />
      ))}
    </div>
  );
}

function Tiles({ attachments: items }: AttachmentListProps) {
  const open = useOpenLightbox();
  if (items.length === 1 && items[0])
    return <MediaTile attachment={items[0]} onOpen={() => open({ items, startIndex: 0 })} />;
  const { columns, edgePx } = tileGridOf(items.length);
  const grid = {
    gridTemplateColumns: `repeat(${columns}, minmax(0, ${edgePx}px))`,
    gridAutoRows: edgePx,
    gap: attachmentMeasures.tileGapPx,
  };
  return (
    <div className="tamb-attachments__tiles" data-columns={columns} style={grid}>
      {items.map((item, startIndex) => (
        <MediaTile
          key={startIndex}
          attachment={item}
          edgePx={edgePx}
          onOpen={() => open({ items, startIndex })}
        />
      ))}
    </div>
  );
}

/** A sound that can't be played is a file like any other. */
function FileLine({ file, sameNameNumber }: { file: Attachment; sameNameNumber: number | undefined }) {
  const [isUnplayable, setIsUnplayable] = useState(false);
  const { source, name, byteSize } = file;
  if (file.kind === 'audio' && !isUnplayable)
    return (
      <InlineAudio href={source} name={name} surface="chat" onUnavailable={() => setIsUnplayable(true)} />
    );
  return <FileAttachmentChip filePath={source} {...{ name, byteSize, sameNameNumber }} />;
}
