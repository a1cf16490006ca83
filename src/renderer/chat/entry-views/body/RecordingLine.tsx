import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

/** Stands above the prompt that was sent for the user when a teach recording ended. */
export function RecordingLine() {
  const say = useTranslate();
  return (
    <p className="tamb-recording-line">
      <Icon name="video-camera" size="sm" />
      {say(text.recording)}
    </p>
  );
}
