import { type ReactNode, use, useEffect, useState } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useFeatureGate, useLogGateExposure } from '../../client/experiments/featureGates.ts';
import { REFERRAL_GATE } from '../../client/offers/referralInvites.ts';
import { useBonfireInvites } from '../../client/offers/useBonfireInvites.ts';
import { ReferralOpenerContext } from '../../client/usage/openers.ts';
import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { KitRoundIconButton } from '../../platform/app-kit/buttons/KitRoundIconButton.tsx';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './gift.css';
import { text } from './messages.ts';
import type { OpenInvites } from './useInviteSend.ts';

const dialog = lazyModule(() => import('./ReferralDialog.tsx'));
const ReferralDialog = dialog.component((module) => module.ReferralDialog);
const warmUp = () => void dialog.preload().catch(() => {});

export interface BonfireDialogHostProps {
  loadTermsUrl: () => Promise<string>;
  onOpenUsageSettings: () => void;
}

/** Lets whatever it holds open the invitation, and shows it. */
export function BonfireGiftProvider({ children, ...host }: BonfireDialogHostProps & { children: ReactNode }) {
  const isOn = useFeatureGate(REFERRAL_GATE);
  const { openDialog } = useBonfireInvites();
  const isEligible = useStoreSelector(
    useClient().bonfire.snapshots,
    (status) => shownValue(status)?.eligible === true,
  );
  return (
    <ReferralOpenerContext value={isOn && isEligible ? openDialog : null}>
      {children}
      {isOn && <BonfireDialogHost {...host} />}
    </ReferralOpenerContext>
  );
}

function BonfireDialogHost({ loadTermsUrl, onOpenUsageSettings }: BonfireDialogHostProps) {
  const { load, closeDialog } = useBonfireInvites();
  const [openInvites] = useState<OpenInvites>(() => new Map());
  useEffect(() => void load(), [load]);
  return (
    useStore(useClient().bonfire.isDialogOpen) && (
      <ReferralDialog
        openInvites={openInvites}
        loadTermsUrl={loadTermsUrl}
        onClose={closeDialog}
        onOpenUsageSettings={() => {
          closeDialog();
          onOpenUsageSettings();
        }}
      />
    )
  );
}

export type GiftPlacement = 'rail' | 'footer';

export function BonfireGiftEntry({ placement }: { placement: GiftPlacement }) {
  const onOpen = use(ReferralOpenerContext);
  return onOpen && <OfferedGift placement={placement} onOpen={onOpen} />;
}

function OfferedGift(props: BonfireGiftButtonProps) {
  const logExposure = useLogGateExposure();
  useEffect(() => logExposure(REFERRAL_GATE), [logExposure]);
  const button = <BonfireGiftButton {...props} />;
  return props.placement === 'rail' ? <div className="tamb-gift-rail">{button}</div> : button;
}

export interface BonfireGiftButtonProps {
  placement: GiftPlacement;
  onOpen: () => void;
}

function BonfireGiftButton({ placement, onOpen }: BonfireGiftButtonProps) {
  const label = useTranslate()(text.gift);
  const attributes = {
    'aria-label': label,
    'data-bonfire-gift': '',
    onClick: onOpen,
    onFocus: warmUp,
    onPointerEnter: warmUp,
  };
  return placement === 'footer' ? (
    <button type="button" className="tamb-gift-footer" title={label} {...attributes}>
      <Icon name="gift" size="lg" />
    </button>
  ) : (
    <Tooltip content={label}>
      <KitRoundIconButton icon="gift" variant="ghost" size="compact" {...attributes} />
    </Tooltip>
  );
}
