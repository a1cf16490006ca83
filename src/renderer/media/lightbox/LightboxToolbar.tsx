import { use } from 'react';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { text as zoomText } from '../../platform/app-kit/pan-zoom/messages.ts';
import { ZOOM_STEP } from '../../platform/app-kit/pan-zoom/zoom.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton, type IconButtonProps } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { isOnTheWeb } from '../attachment.ts';
import { copyPicture } from '../copyImage.ts';
import { useMediaAccess } from '../mediaAccess.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';

interface LightboxToolbarProps {
  source: string;
  downloadName: string;
  isImage: boolean;
  zoomBy(factor: number): void;
  onDownload(): void;
  onClose(): void;
}

export function LightboxToolbar({
  source,
  downloadName,
  isImage,
  zoomBy,
  onDownload,
  onClose,
}: LightboxToolbarProps) {
  const say = useTranslate();
  const access = useMediaAccess();
  const showToast = useShowToast();
  const copy = () =>
    void copyPicture(access, source).then(
      () => showToast({ kind: 'success', text: say(text.imageCopied) }),
      () => showToast({ kind: 'error', text: say(text.copyFailed) }),
    );

  const { selection } = useClient();
  const openFile = use(ShellActionsContext)?.openFile;
  const agentId = selection.readCurrentAgentId();
  const markUp =
    openFile && agentId !== null && !isOnTheWeb(source)
      ? () => {
          onClose();
          // By the next frame, the picture in the chat has the focus again, so the focus returns there once the marking
          // ends.
          requestAnimationFrame(() =>
            openFile({ agentId, path: source, name: downloadName, isToMark: true }),
          );
        }
      : null;

  return (
    <div className="tamb-lightbox__toolbar">
      {isImage && (
        <>
          <Tool
            data-step
            icon="zoom-out"
            label={say(zoomText.zoomOut)}
            onClick={() => zoomBy(1 / ZOOM_STEP)}
          />
          <Tool data-step icon="zoom-in" label={say(zoomText.zoomIn)} onClick={() => zoomBy(ZOOM_STEP)} />
          <Tool icon="copy" label={say(text.copyImage)} onClick={copy} />
          {markUp && <Tool icon="pencil" label={say(text.markUpImage)} onClick={markUp} />}
        </>
      )}
      <Tool icon="arrow-bracket-to-down" label={say(sharedText.download)} onClick={onDownload} />
      <Tool icon="close" label={say(text.close)} onClick={onClose} />
    </div>
  );
}

const Tool = ({ label, ...button }: Pick<IconButtonProps, 'icon' | 'onClick'> & { label: string }) => (
  <Tooltip content={label} placement="bottom">
    <IconButton variant="ghost" size="sm" aria-label={label} {...button} />
  </Tooltip>
);
