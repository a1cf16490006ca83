import { useEffect, useEffectEvent } from 'react';
import { useCardStage } from '../chat/stage/useCardStage.tsx';
import type { FileTarget } from '../client/shellActions.ts';
import { FileStage } from './FileStage.tsx';

/** A file over whatever is open. What had the focus gets it back. */
export function OpenedFileStage({ file, onClose }: { file: FileTarget; onClose(): void }) {
  const stage = useCardStage<FileTarget>();
  const present = useEffectEvent(() => {
    const { activeElement } = document;
    stage.open(file, activeElement instanceof HTMLElement ? activeElement : document.body);
  });
  useEffect(() => present(), [file]);
  return stage.portal((target) => <FileStage key={target.path} target={target} onClose={onClose} />);
}
