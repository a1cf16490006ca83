import { createContext, use } from 'react';
import { useDownload } from '../media/files/useFileActions.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { IconButton } from '../platform/ui-kit/buttons/IconButton.tsx';
import { text } from './messages.ts';

/** Whether a file fills a large view of its own. */
export const InFileStageContext = createContext(false);

export interface TextDownloadButtonProps {
  href: string;
  downloadName: string;
  appearance?: 'inline' | 'stage';
}

/** Saves a file. Within a stage, it looks like the stage's other controls. */
export function TextDownloadButton({ href, downloadName, appearance = 'inline' }: TextDownloadButtonProps) {
  const say = useTranslate();
  const download = useDownload();
  const isInStage = use(InFileStageContext) || appearance === 'stage';
  const label = say(text.downloadFile);
  return (
    <IconButton
      variant="ghost"
      {...(isInStage
        ? { icon: 'arrow-bracket-to-down' }
        : { icon: 'desktop-download', size: 'sm', rounded: true })}
      aria-label={label}
      title={label}
      onClick={() => void download([{ source: href, name: downloadName }])}
    />
  );
}
