import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { StageMessage } from '../layout/StageMessage.tsx';
import { FullWindowCover } from '../layout/WindowChrome.tsx';
import { text } from './messages.ts';

/** Without its stored data, the app might lose unsent messages, so it doesn't go on. */
export function StorageFailure() {
  const say = useTranslate();
  return (
    <>
      <FullWindowCover />
      <StageMessage title={say(text.storageFailed)} detail={say(text.storageFailedDetail)}>
        <Button onClick={() => location.reload()}>{say(text.tryAgain)}</Button>
      </StageMessage>
    </>
  );
}
