import { type ReactNode, useEffect, useMemo } from 'react';
import { createPortal } from 'react-dom';
import { shownValue } from '../../foundation/resources/readState.ts';
import { useLinkOpener } from '../client/links/linkOpener.ts';
import { useShowToast } from '../client/notices/Toasts.tsx';
import { billingPageOf } from '../client/credits/billingPage.ts';
import type { PrepaidClient } from '../client/credits/prepaid.ts';
import { useClient } from '../client/useClient.tsx';
import { CommerceRoot } from '../commerce-kit/CommerceRoot.tsx';
import { ModalSurroundingsContext } from '../commerce-kit/design/modal/modalSurroundings.ts';
import { BillingPageContext } from '../commerce-kit/payment-methods/billingPage.ts';
import { applyMivrenCommerceCopy, MIVREN_DASHBOARD_COPY } from '../commerce-kit/texts/hostCopy.ts';
import { resolveLanguage } from '../commerce-kit/texts/languages.ts';
import { reportOutcome } from '../platform/errorReports.ts';
import { useTexts } from '../platform/messages/useTranslate.ts';
import { usePortalContainer } from '../platform/overlays/overlayLayer.tsx';
import { joinOpenSurfaces } from '../platform/overlays/openSurfaces.ts';
import { useLayer } from '../platform/overlays/useLayer.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { useResolvedTheme } from '../platform/theme/useResolvedTheme.ts';
import './billing.css';

export interface AppCommerceRootProps {
  prepaidClient: PrepaidClient;
  /** The wallet isn't the user's any more. */
  isShut: boolean;
  children: ReactNode;
}

/** Puts dialogs of the partner's kit over the window, in its language and theme. */
export function AppCommerceRoot({ prepaidClient, isShut, children }: AppCommerceRootProps) {
  const { locale } = useTexts();
  const themeType = useResolvedTheme();
  const openLink = useLinkOpener();
  const showToast = useShowToast();
  const container = usePortalContainer();
  const layer = useLayer('popover', true);
  const summary = shownValue(useStore(useClient().usageSummary.snapshots));
  // Among the app's own dialogs, so that only the topmost of all answers Escape, and no key reaches what lies behind.
  const surroundings = useMemo(() => ({ isShut, joinStack: joinOpenSurfaces }), [isShut]);
  useEffect(
    () => reportOutcome('payments', applyMivrenCommerceCopy(resolveLanguage(locale), MIVREN_DASHBOARD_COPY)),
    [locale],
  );
  return createPortal(
    <div className="tamb-billing-layer" style={layer.style}>
      <CommerceRoot
        {...{ prepaidClient, themeType, locale }}
        onOpenUrl={openLink}
        onToast={({ kind, message }) =>
          showToast({ kind: kind === 'action-failed' ? 'error' : 'success', text: message })
        }
      >
        <BillingPageContext value={billingPageOf(summary)}>
          <ModalSurroundingsContext value={surroundings}>{children}</ModalSurroundingsContext>
        </BillingPageContext>
      </CommerceRoot>
    </div>,
    container ?? document.body,
  );
}
