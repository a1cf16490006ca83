import type { ReactNode } from 'react';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';
import type { Tray, UsageLimitFacts } from './tray.ts';
import { TrayBanner } from './TrayBanner.tsx';

export interface TeamUsageLimitBannerProps {
  tray: Tray;
  usageLimit: UsageLimitFacts;
  gateOffBanner: ReactNode;
  onDismiss: () => void;
}

/** For a limit that the viewer can't raise: says who can. */
export function TeamUsageLimitBanner({
  tray,
  usageLimit,
  gateOffBanner,
  onDismiss,
}: TeamUsageLimitBannerProps) {
  const say = useTranslate();
  const isOn = useFeatureGate('orvo_bot_usage_banner_redesign');
  const owner = useStoreSelector(
    useClient().roster.snapshots,
    ({ agentsById }) => agentsById.get(tray.agentId)?.ownerDisplayName,
  );
  if (!isOn) return gateOffBanner;
  const ownerAdvice = owner ? say(text.askOwner, { owner }) : say(text.askSomeOwner);
  return (
    <TrayBanner
      tray={tray}
      onDismiss={onDismiss}
      banner={{
        tone: 'danger',
        icon: { kind: 'glyph', name: 'gauge' },
        announce: 'alert',
        title: say(text.teamLimitReached),
        body: usageLimit.account === 'team_service_account' ? say(text.askAdmin) : ownerAdvice,
        dismiss: { kind: 'close', label: say(text.dismiss) },
      }}
    />
  );
}
