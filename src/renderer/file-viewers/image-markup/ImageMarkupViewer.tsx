import { use, useEffect, useMemo, useState } from 'react';
import { ComposerFeaturesContext } from '../../chat/composer/composerFeatures.ts';
import { ImageMarkupEditor } from '../../chat/composer/markup/ImageMarkupEditor.tsx';
import { ImageMarkupToolbar } from '../../chat/composer/markup/ImageMarkupToolbar.tsx';
import type { ImageMarkupStore } from '../../chat/composer/markup/markupStore.ts';
import { mediaLoadStatuses } from '../../client/cloud-agents/useArtifactStages.ts';
import { FileViewerLoading } from '../../media/files/FileViewerState.tsx';
import { useShownMedia } from '../../media/resolution/useShownMedia.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { FileReadFailure } from '../FileBytes.tsx';
import { FileFrame } from '../FileFrame.tsx';
import { text } from '../messages.ts';
import { useNoteFileStatus } from '../noteFileLoad.ts';
import type { ShownFile } from '../shownFile.ts';
import './image.css';

/** A picture to draw on. The next prompt to the Bot takes it along with the marks. */
export function ImageMarkupViewer({ file }: { file: ShownFile }) {
  const { imageMarkup } = use(ComposerFeaturesContext);
  return imageMarkup ? <MarkableImage file={file} store={imageMarkup.storeFor(file.agentId)} /> : null;
}

function MarkableImage({ file, store }: { file: ShownFile; store: ImageMarkupStore }) {
  const { agentId: scope, path: source, name } = file;
  const say = useTranslate();
  const target = useMemo(() => ({ scope, source }), [scope, source]);
  const [image, setImage] = useState<HTMLElement | null>(null);
  const shown = useShownMedia(source);
  useEffect(() => store.enter(target), [store, target]);
  return (
    <FileFrame file={file} tools={<ImageMarkupToolbar store={store} {...target} />}>
      <NoteLoad phase={shown.phase} />
      {shown.phase === 'loading' && <FileViewerLoading label={say(text.loadingFile)} />}
      {shown.phase === 'failed' && <FileReadFailure onRetry={shown.retry} />}
      {shown.phase === 'ready' && (
        <div className="tamb-image-file">
          <img ref={setImage} src={shown.media.src} alt={name} draggable={false} onError={shown.onError} />
          <ImageMarkupEditor store={store} image={image} {...target} />
        </div>
      )}
    </FileFrame>
  );
}

/** A component of its own, since only a child of the frame can note the status. */
function NoteLoad({ phase }: { phase: keyof typeof mediaLoadStatuses }) {
  useNoteFileStatus(mediaLoadStatuses[phase]);
  return null;
}
