import { type MouseEvent, use } from 'react';
import { buildTambSettingsDeepLinkUrl } from '../../../foundation/deeplink/appLinks.ts';
import { joinPhrasePieces } from '../../../foundation/messages/joinPhrasePieces.ts';
import type { EgressTunnelStatus } from '../../../contracts/host/boxState.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSwitch } from '../../platform/app-kit/fields/KitSwitch.tsx';
import { Message } from '../../platform/messages/Message.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useSettingText } from '../../settings-rows/anchors.ts';
import { SettingCard } from '../../settings-rows/SettingCard.tsx';
import './computerSettings.css';
import { text } from './messages.ts';
import { useIsUpdateAvailable } from './update/useIsUpdateAvailable.ts';

const IDLE_TEXTS = {
  connecting: text.egressConnecting,
  asleep: text.egressAsleep,
  off: text.egressWaiting,
  standby: text.egressStandby,
};

function egressStatusText({ say, locale }: Texts, status: EgressTunnelStatus): string {
  const { state, relayedStreams, refusedPrivateSites } = status;
  if (state !== 'connected') return say(IDLE_TEXTS[state]);
  const routed = relayedStreams.toLocaleString(locale);
  return refusedPrivateSites === 0
    ? say(text.egressConnected, { 0: routed })
    : say(text.egressRefused, { 0: routed, 1: refusedPrivateSites });
}

export function EgressRoutingCard() {
  const texts = useTexts();
  const { say, locale } = texts;
  const { boxHostPhase, egressTunnel } = useClient();
  const isForced = useStore(egressTunnel.forcedByAdmin);
  const isOn = useStore(egressTunnel.snapshots) || isForced;
  const status = useStore(egressTunnel.status);
  const save = useAction(egressTunnel.setEnabled);
  const { title = '' } = useSettingText('egress-routing');
  const isAwake = useStore(boxHostPhase.snapshots) === 'settled';
  const canUpdate = useIsUpdateAvailable() === true;
  // A computer from before this routing existed is awake, and yet nothing goes through here.
  const needsUpdate = canUpdate && isAwake && isOn && status.state === 'off';
  const line = isOn ? egressStatusText(texts, status) : say(text.egressOff);
  return (
    <SettingCard
      anchorId="egress-routing"
      description={
        needsUpdate ? <UpdateFirst /> : joinPhrasePieces(locale, [isForced && say(text.egressForced), line])
      }
      failure={save.failure !== null && say(text.notSaved)}
    >
      <KitSwitch
        label={title}
        isChecked={isOn}
        heldReason={isForced ? say(text.egressForced) : undefined}
        onToggle={save.dispatch}
      />
    </SettingCard>
  );
}

function UpdateFirst() {
  const openSettings = use(ShellActionsContext)?.openSettings;
  const showUpdate = (event: MouseEvent) => {
    event.preventDefault();
    if (event.button < 2) openSettings?.({ pane: 'computers', anchor: 'update-computer' });
  };
  const link = {
    className: 'tamb-computer-update-link',
    href: buildTambSettingsDeepLinkUrl('update-computer'),
    onClick: showUpdate,
    onAuxClick: showUpdate,
  };
  return <Message id={text.egressNeedsUpdate} components={{ 0: <a {...link} draggable={false} /> }} />;
}
