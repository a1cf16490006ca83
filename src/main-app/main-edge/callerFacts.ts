import type { Sender } from '../../desktop-runtime/contract/channels.ts';
import type { Page } from '../../desktop-runtime/contract/pages.ts';
import type { AppPage, TrustedPages } from '../../main-core/windows/trustedPages.ts';

/** Who calls, as the host itself knows it. */
export interface EdgeSenderFacts {
  /** Null for anything but a page of the app. */
  trustedContents: AppPage | null;
  sender: Page;
  senderFrame: Sender['frame'];
}

export const callerFactsFrom =
  ({ getTrustedContents }: Pick<TrustedPages, 'getTrustedContents'>) =>
  (from: Sender): EdgeSenderFacts => ({
    trustedContents: getTrustedContents(from),
    sender: from.page,
    senderFrame: from.frame,
  });
