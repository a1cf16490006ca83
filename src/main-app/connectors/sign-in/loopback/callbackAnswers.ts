import { type AdminBlock, adminBlockDetailLines } from '../../../../foundation/mcp/adminBlock.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import type { CallbackPage, PageLink } from './callbackPage.ts';
import { messages } from './messages.ts';

/** What came of a browser's return. */
export type LoopbackOutcome =
  /** Some providers ask for a second consent, at the given address. */
  | { kind: 'completed'; continueUrl?: string }
  | { kind: 'pending' | 'expired' | 'retryable' }
  | { kind: 'device_pending'; detail: string }
  | { kind: 'step_up'; url: string; detail: string }
  | { kind: 'rejected'; detail: string; steps?: string[]; adminBlock?: AdminBlock; adminConsentUrl?: string };

interface PageContext {
  texts: Pick<Texts, 'say'>;
  /** Empty for a sign-in that nobody knows. */
  serverName: string;
  /** Back to where the user began. */
  returnLink: PageLink | undefined;
}

export function answerOf(
  outcome: LoopbackOutcome,
  { texts, serverName, returnLink }: PageContext,
): { status: number; page: CallbackPage } {
  const { say } = texts;
  const name = serverName.trim();
  const titled = (named: MessageId, anonymous: MessageId) =>
    name ? say(named, { serverName: name }) : say(anonymous);
  const errorTitle = titled(messages.errorTitle, messages.errorTitleAnonymous);
  const errorHint = say(messages.errorHint);
  const link = returnLink;

  switch (outcome.kind) {
    case 'completed': {
      const goesOn = outcome.continueUrl && {
        url: outcome.continueUrl,
        label: say(messages.continueLinkLabel),
      };
      return {
        status: 200,
        page: {
          title: titled(messages.successTitle, messages.successTitleAnonymous),
          message: say(messages.successMessage),
          hint: goesOn ? undefined : say(messages.successHint),
          link: goesOn || link,
          followsLink: true,
        },
      };
    }
    case 'pending':
    case 'device_pending': {
      const message = say(messages.pendingMessage);
      const steps = outcome.kind === 'device_pending' ? [outcome.detail] : [];
      return { status: 200, page: { title: message, message, steps, hint: say(messages.pendingHint), link } };
    }
    case 'step_up':
      return {
        status: 200,
        page: {
          title: say(messages.stepUpLinkLabel),
          message: outcome.detail,
          link: { url: outcome.url, label: say(messages.stepUpLinkLabel) },
          followsLink: true,
        },
      };
    case 'expired':
      return {
        status: 400,
        page: { title: errorTitle, message: say(messages.expiredMessage), hint: errorHint, link },
      };
    case 'retryable': {
      // The sign-in still waits for this very page.
      const message = say(messages.retryableMessage);
      return { status: 400, page: { title: message, message } };
    }
    case 'rejected':
      return { status: 400, page: rejectedPage() };
  }

  function rejectedPage(): CallbackPage {
    const {
      detail,
      steps = [],
      adminBlock,
      adminConsentUrl,
    } = outcome as LoopbackOutcome & { kind: 'rejected' };
    if (adminConsentUrl)
      return {
        title: titled(messages.adminApprovalTitle, messages.adminApprovalTitleAnonymous),
        message: say(messages.adminApprovalRetryMessage),
        link,
        followUp: {
          message: say(messages.adminApprovalMessage),
          hint: say(messages.adminApprovalHint),
          link: { url: adminConsentUrl, label: say(messages.adminApprovalLinkLabel) },
        },
      };
    if (adminBlock)
      return {
        title: titled(messages.adminBlockedTitle, messages.adminApprovalTitleAnonymous),
        message: say(messages.adminBlockedMessage),
        steps: adminBlockDetailLines(adminBlock, name, texts),
        hint: detail,
        link,
      };
    return {
      title: errorTitle,
      message: detail || say(messages.errorMessage),
      steps,
      hint: steps.length > 0 ? undefined : errorHint,
      link,
    };
  }
}
