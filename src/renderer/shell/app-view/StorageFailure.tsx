import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { StageMessage } from '../layout/StageMessage.tsx';
import { text } from '../messages.ts';

/** Without what was kept, the app might lose unsent messages, so it doesn't go on. */
export function StorageFailure() {
  const say = useTranslate();
  return (
    <StageMessage
      title={say(text.storageFailed)}
      detail={say(text.storageFailedDetail)}
      action={{ label: say(text.tryAgain), run: () => location.reload() }}
    />
  );
}
