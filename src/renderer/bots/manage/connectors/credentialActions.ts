import type { BotPlugin } from '../../../../contracts/host/botContents.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import type { DelegatedAuthRefusal } from '../../../../foundation/model/connectors/delegatedAuthRefusal.ts';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import { text } from './messages.ts';

/** What can be done about the account that a Bot's plugin works with. */
export type CredentialAction =
  'share-my-account' | 'share-again' | 'reconnect' | 'switch-to-service-account' | 'remove';

export const credentialActionLooks: Record<CredentialAction, { label: MessageId; icon: IconName }> = {
  'share-my-account': { label: text.shareMyAccount, icon: 'share' },
  'share-again': { label: text.shareAgain, icon: 'share' },
  reconnect: { label: text.reconnect, icon: 'refresh' },
  'switch-to-service-account': { label: text.switchToServiceAccount, icon: 'key' },
  remove: { label: text.removeAccount, icon: 'trash' },
};

/** In the order in which they are offered. The backend says what this viewer may do. */
export function credentialActionsOf(
  { credential }: Pick<BotPlugin, 'credential'>,
  { canOpenPluginPage }: { canOpenPluginPage: boolean },
): CredentialAction[] {
  if (!credential) return [];
  const { source, delegated, allowedActions } = credential;
  const isOwn = delegated?.delegatorIsViewer === true;
  const may = (action: (typeof allowedActions)[number]) => allowedActions.includes(action);
  const offered: [CredentialAction, boolean][] = [
    ['share-again', may('use_delegated_auth') && isOwn],
    ['share-my-account', (may('use_delegated_auth') && !isOwn) || may('replace_delegated_auth')],
    ['reconnect', isOwn && delegated.state === 'needs_reconnect' && canOpenPluginPage],
    ['switch-to-service-account', source === 'delegated' && may('connect_service_account')],
    ['remove', may('remove_credential')],
  ];
  return offered.flatMap(([action, isOffered]) => (isOffered ? [action] : []));
}

/** Whose account a plugin works with, in a line. */
export function credentialLineOf({ say }: Pick<Texts, 'say'>, { credential }: BotPlugin): string | undefined {
  if (!credential) return undefined;
  if (credential.source === 'service_account') return say(text.serviceAccount);
  const { delegated } = credential;
  if (credential.source === 'per_user' || !delegated) return say(text.ownAccounts);
  const { delegatorIsViewer: isOwn, delegatorDisplayName: lender } = delegated;
  switch (delegated.state) {
    case 'needs_reconnect':
      return say(isOwn ? text.yourReconnect : text.lentReconnect, { lender });
    case 'turned_off_by_admin':
      return say(text.turnedOff);
    case 'delegator_inactive':
    case 'delegator_disconnected':
      return say(text.lenderLeft, { lender });
    default:
      return say(isOwn ? text.yourAccount : text.lentAccount, { lender });
  }
}

const REFUSALS: Record<DelegatedAuthRefusal, MessageId> = {
  admin_disabled: text.adminDisabled,
  warning_outdated: text.warningOutdated,
  has_service_account: text.hasServiceAccount,
  not_single_server: text.notSingleServer,
  not_hosted_oauth: text.notShareable,
  plugin_not_allowed: text.notShareable,
  static_credential: text.staticCredential,
  no_server_url: text.noServerUrl,
  no_login: text.noLogin,
  settings_changed: text.settingsChanged,
  details_unresolved: text.detailsUnresolved,
  failed: text.shareFailed,
};

export const delegatedAuthRefusalText = (
  { say }: Pick<Texts, 'say'>,
  refusal: DelegatedAuthRefusal,
  names: { name: string; botName: string },
): string => say(REFUSALS[refusal], names);
