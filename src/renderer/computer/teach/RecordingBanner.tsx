import { useAction } from '../../client/actions/useAction.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitBannerButton } from '../../platform/app-kit/banner/BannerFrame.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { endRecording } from './endRecording.ts';
import { text } from './messages.ts';

/** Stands in every chat for as long as the box records, and can't be dismissed. */
export function RecordingBanner({ agentId }: { agentId: string }) {
  const say = useTranslate();
  const client = useClient();
  const name = useStoreSelector(client.roster.snapshots, ({ agentsById }) => agentsById.get(agentId)?.name);
  const ending = useAction((step: 'finish' | 'discard') => endRecording(client, agentId, step));
  const button = (step: 'finish' | 'discard') => (
    <KitBannerButton kind="secondary" isPending={ending.isPending} onClick={() => ending.dispatch(step)}>
      {say(text[step])}
    </KitBannerButton>
  );
  return (
    <div className="tamb-shell__banner">
      <KitNotice
        sentiment="warning"
        icon="video-camera"
        title={name ? say(text.recordingOf, { name }) : say(text.recording)}
        body={say(ending.failure === null ? text.recordingDetail : text.failed)}
        actions={
          <>
            {button('discard')}
            {name && button('finish')}
          </>
        }
      />
    </div>
  );
}
