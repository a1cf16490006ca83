import type { Sender } from '../../desktop-runtime/contract/channels.ts';
import type { Page } from '../../desktop-runtime/contract/pages.ts';
import { SHOWN_ACCOUNT } from '../../contracts/host/shownAccount.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { AppPage, TrustedPages } from '../../main-core/windows/trustedPages.ts';

/** Who calls, as the host itself knows it. */
export interface EdgeSenderFacts {
  /** Null for anything but a page of the app. */
  trustedContents: AppPage | null;
  sender: Page;
  senderFrame: Sender['frame'];
  /** The account for which the page believes it is calling. Null while it shows none. */
  shownAccount: string | null;
}

export const callerFactsFrom =
  ({ getTrustedContents }: Pick<TrustedPages, 'getTrustedContents'>) =>
  (from: Sender, payload?: unknown): EdgeSenderFacts => ({
    trustedContents: getTrustedContents(from),
    sender: from.page,
    senderFrame: from.frame,
    shownAccount: shownAccountIn(payload),
  });

function shownAccountIn(payload: unknown): string | null {
  const account = isUnknownRecord(payload) ? payload[SHOWN_ACCOUNT] : null;
  return typeof account === 'string' ? account : null;
}
