import type { McpConfigFailure } from '../../../../contracts/coordinator/mcpConfigFailure.ts';
import type { McpAuthenticateResult, SignInRefusal } from '../../../../contracts/host/connectors.ts';
import { isNetworkRefusal } from '../../../../foundation/mcp/networkRefusals.ts';
import type { McpStatusDetail } from '../../../../foundation/mcp/serverStatus.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { texts as pageTexts } from '../../../platform/messages/activeCatalog.ts';
import { text } from './messages.ts';
import { knownFailureText, stdioLaunchHint } from './serverErrors.ts';

type Say = Pick<Texts, 'say'>;

/** A whole sentence, written for people, and not what a program has left behind. */
export const isDisplayText = (detail: string): boolean =>
  // A sentence may name a way through settings, such as "Team > Network".
  /^\p{Lu}[^{}<>\n]*[.!?]$/u.test(detail.replaceAll(' > ', ' ')) &&
  !/\b(?:[A-Z]{2,}_|E[A-Z]{4,}\b|\w*(?:Error|Exception)\b)/.test(detail);

/** Their details are written for people. */
const SPOKEN_REASONS: ReadonlySet<string | undefined> = new Set([
  'tag_not_permitted',
  'plugin_files_missing',
]);

/** Why a connector can't be used, in one line. Null where there is nothing to say. */
export function mcpStatusText(
  detail: McpStatusDetail | undefined,
  { say }: Say = pageTexts.get(),
  { stdioLaunchHints = false } = {},
): string | null {
  switch (detail?.kind) {
    case undefined:
    case 'grant_required':
      return null;
    case 'authentication_required':
      return detail.message ?? say(text.authenticationRequired);
    case 'sign_in_pending':
      return say(text.signInPending);
    case 'runs_on_bot_computer':
      return say(text.runsOnBotComputer);
    case 'disabled_by_team_admin':
      return say(text.disabledByTeamAdmin);
    case 'not_reported_by_backend':
      return say(text.notReportedByBackend);
    case 'bot_computer_unreachable':
    case 'not_reported_by_bot_computer':
      return say(text.notReportedByBotComputer);
    case 'failed_to_load':
      return loadFailureText(detail, { say }, stdioLaunchHints);
  }
}

function loadFailureText(
  { technicalDetail, reason }: Extract<McpStatusDetail, { kind: 'failed_to_load' }>,
  { say }: Say,
  withHints: boolean,
): string {
  if (!technicalDetail)
    return say(reason === 'waiting_for_approval' ? text.waitingForApproval : text.couldNotLoad);
  // It holds the server's name, which may look like a program's error.
  if (isNetworkRefusal(technicalDetail)) return technicalDetail;
  const known = knownFailureText(technicalDetail);
  if (known) return say(known);
  if (isDisplayText(technicalDetail) || SPOKEN_REASONS.has(reason)) return technicalDetail;
  const hint = withHints ? stdioLaunchHint(technicalDetail) : null;
  return hint ? say(hint.id) : say(text.couldNotLoadBecause, { detail: technicalDetail });
}

const refusals = {
  admin_blocked: text.adminBlocked,
  grant_required: text.grantRequired,
  stdio_unsupported: text.stdioUnsupported,
  invalid_auth_url: text.invalidAuthUrl,
  setup_required: text.setupRequired,
};

/** Why the host doesn't begin a sign-in. */
export function signInRefusalText(
  serverName: string,
  refusal: SignInRefusal,
  { say }: Say = pageTexts.get(),
): string {
  if (refusal.kind !== 'no_auth_link') return say(refusals[refusal.kind], { serverName });
  const { technicalDetail: detail } = refusal;
  if (!detail) return say(text.noAuthLink, { serverName });
  return isDisplayText(detail) ? detail : say(text.noAuthLinkBecause, { serverName, detail });
}

/** What to tell of a sign-in that began nothing. Null: it goes on, or was needless. */
export function signInProblemText(
  result: McpAuthenticateResult,
  { say }: Say = pageTexts.get(),
): string | null {
  const { serverName } = result;
  switch (result.status) {
    case 'started':
    case 'already-authenticated':
    // The user is asked to turn it on, and the sign-in goes on from there.
    case 'privacy-mode-required':
      return null;
    case 'not-configured':
      return say(text.notConfigured, { serverName });
    case 'not-supported':
      return signInRefusalText(serverName, result.reason, { say });
    case 'unreachable': {
      const detail = result.reason.technicalDetail;
      return detail
        ? say(text.unreachableBecause, { serverName, detail })
        : say(text.unreachable, { serverName });
    }
  }
}

export function mcpConfigFailureText(failure: McpConfigFailure, { say }: Say = pageTexts.get()): string {
  switch (failure.kind) {
    case 'unknown_plugin':
      return say(text.unknownPlugin, { pluginId: failure.pluginId });
    case 'missing_required_fields': {
      const { pluginName, fields } = failure;
      const [labels, keys] = [fields.map(({ label }) => label), fields.map(({ key }) => key)];
      return say(text.missingFields, {
        count: fields.length,
        pluginName,
        labels: labels.join(', '),
        keys: keys.join(', '),
      });
    }
    default:
      return say(text[failure.kind]);
  }
}

const configRefusals = new Map([
  ['mcp-config/account-required', text.account_required],
  ['mcp-config/admin-blocked', text.disabledByTeamAdmin],
  ['mcp-config/team-required', text.team_required],
  ['mcp-config/team-policy-unavailable', text.team_policy_unavailable],
  ['mcp-config/settings-changed', text.settings_changed],
  ['mcp-config/missing-required-fields', text.missingSomeFields],
]);

/** Why a change of connectors was refused. Null for any other failure. The host's own words are for Bots. */
export function configRefusalTextOf(error: unknown, { say }: Say = pageTexts.get()): string | null {
  if (!(error instanceof ClientError) || !error.failure.code.startsWith('mcp-config/')) return null;
  const id = configRefusals.get(error.failure.code);
  return error.failure.display?.detail ?? (id ? say(id) : null);
}
