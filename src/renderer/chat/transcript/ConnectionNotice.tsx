import { useClient } from '../../client/useClient.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { text } from '../messages.ts';
import './connectionNotice.css';

/** Says so when the Bots are out of reach. A sleeping computer isn't: writing wakes it. */
export function ConnectionNotice() {
  const say = useTranslate();
  const { isTransportUp, isStreamLive, phase } = useStore(useClient().connection.snapshots);
  if ((isTransportUp && isStreamLive) || phase === 'asleep' || phase === 'away') return null;
  return (
    <div className="tamb-connection-notice">
      {phase === 'waking' ? (
        <KitNotice icon="moon" title={say(text.wakingUp)} />
      ) : (
        <KitNotice icon="plug-slash" title={say(text.unreachable)} body={say(text.unreachableDetail)} />
      )}
    </div>
  );
}
