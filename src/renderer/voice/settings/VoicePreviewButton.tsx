import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export interface VoicePreviewButtonProps {
  /** The voice's name. */
  label: string;
  voiceId: string;
  isTabStop: boolean;
  speed: number;
}

export function VoicePreviewButton({ label, voiceId, isTabStop, speed }: VoicePreviewButtonProps) {
  const say = useTranslate();
  const { voicePreview } = useClient();
  const isActive = useStoreSelector(
    voicePreview.snapshots,
    ({ playingVoiceId, loadingVoiceId }) => playingVoiceId === voiceId || loadingVoiceId === voiceId,
  );
  return (
    <IconButton
      variant="secondary"
      rounded
      size="sm"
      icon={<Icon name={isActive ? 'pause' : 'play'} size="sm" variant="filled" />}
      aria-label={say(isActive ? text.stopPreview : text.playPreview, { label })}
      tabIndex={isTabStop ? 0 : -1}
      onClick={() => voicePreview.toggle(voiceId, speed)}
    />
  );
}
