import { type DragEvent, use, useState } from 'react';
import { useClient } from '../../../client/useClient.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { ComposerFeaturesContext } from '../composerFeatures.ts';
import { addFiles, type FileDestination } from './addFiles.ts';

/** Spread `dropHandlers` on the element that takes files for a composer, and show `ChatDropOverlay` in it. */
export function useFileDrop(destination: FileDestination) {
  const client = useClient();
  const features = use(ComposerFeaturesContext);
  // Every child that the pointer crosses reports entering and leaving too.
  const [depth, setDepth] = useState(0);

  const withFiles = (act?: (transfer: DataTransfer) => void) => (event: DragEvent) => {
    if (!event.dataTransfer.types.includes('Files')) return;
    event.preventDefault();
    act?.(event.dataTransfer);
  };
  const dropHandlers = {
    onDragEnter: withFiles(() => setDepth((before) => before + 1)),
    onDragOver: withFiles(),
    onDragLeave: withFiles(() => setDepth((before) => Math.max(0, before - 1))),
    onDrop: withFiles(({ files }) => {
      setDepth(0);
      reportOutcome('add-files', addFiles(client, features, destination, [...files]));
    }),
  };
  return { isDragOver: depth > 0, dropHandlers };
}
