import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const messages = defineMessages({
  // The pages that the browser shows when it comes back
  successTitle: '{serverName} connected',
  successTitleAnonymous: 'Authentication complete',
  successMessage: 'Authorization complete!',
  successHint: 'You can close this tab',
  errorTitle: '{serverName} — Authentication failed',
  errorTitleAnonymous: 'Authentication failed',
  errorMessage: 'OAuth callback failed',
  errorHint: 'Close this tab and try connecting again',
  retryableMessage: 'Orvo Bot couldn’t finish just now. Reload this page.',
  expiredMessage: 'This sign-in link expired',
  pendingMessage: 'Still finishing sign-in',
  pendingHint: 'Return to Orvo Bot to see when it’s connected',
  returnLabel: 'Return to Orvo Bot',
  returnToSlackLabel: 'Return to Slack',
  adminApprovalTitle: '{serverName} needs your organization’s approval',
  adminApprovalTitleAnonymous: 'Your organization’s approval is needed',
  adminApprovalRetryMessage: 'If you pressed Cancel or picked the wrong account, connect again',
  adminApprovalMessage:
    'Your organization’s Microsoft 365 admin needs to approve this app before you can connect',
  adminApprovalHint:
    'Send your IT admin the approval link below. After they approve it, connect again from Orvo Bot.',
  adminApprovalLinkLabel: 'Approval link for your IT admin',
  adminBlockedTitle: '{serverName} is blocked by your organization',
  adminBlockedMessage: 'Your organization’s admin needs to allow this connection. Send them these details:',
  stepUpLinkLabel: 'Continue to Microsoft sign-in',
  continueLinkLabel: 'Continue',

  // What the connector's card says
  adminApprovalDetail:
    'Your organization’s Microsoft 365 admin needs to approve this app. Send them this approval link, then connect again: {adminConsentUrl}',
  expiredDetail: 'This sign-in link expired. Try connecting again.',
  declinedDetail: 'You didn’t allow access to {serverName}. Connect again if that was a mistake.',
  declinedPersonalDetail:
    'Your personal Microsoft account wasn’t connected to {serverName}. Connect again, or use a work or school account.',
  refusedDetail: '{serverName} refused the sign-in. Try connecting again.',
  cancelledDetail: 'You cancelled this sign-in. Connect again whenever you like.',
  portInUse:
    'Another app on this computer is using port {port}, which sign-in needs. Quit that app (often a local dev server) and try again.',
  portRefused: 'This computer blocked Orvo Bot from listening on port {port}, which sign-in needs.',
  portFailed: 'Orvo Bot couldn’t listen on port {port}, which sign-in needs.',
  portMoved: 'Another app on this computer is using port {port}, so this sign-in uses port {used}.',
});
