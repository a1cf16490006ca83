import { SUGGESTION_ICONS } from '../../reportValues.ts';
import { report, variants } from '../reportShape.ts';
import { agentId, flag, member, plainToken, positive, whole } from '../rules.ts';

const bot = report({ agentId });
const audience = member(['private', 'shared']);
const audienceOfBot = report({ agentId, audience });

export const botShareReport = variants('action', {
  opened: audienceOfBot,
  link_copied: audienceOfBot,
  intro_dismissed: audienceOfBot,
  access_changed: report({
    agentId,
    audience,
    change: member(['add', 'set-role', 'remove', 'set-general-access', 'create-link']),
    principalKind: member(['person', 'group', 'other-team', 'organization', 'team', 'none']),
    role: member(['manager', 'collaborator', 'viewer', 'none']),
  }),
  write_failed: report({
    agentId,
    audience,
    failure: member(['changed', 'unavailable', 'unsettled', 'refused', 'other']),
  }),
  invite_sent: report({ agentId, via: member(['email', 'link']) }),
  invite_dialog_shown: report({ agentId, preview: member(['ready', 'unavailable']) }),
  invite_accept_succeeded: report({ agentId, already: flag }),
  invite_accept_failed: report({
    agentId,
    failure: member(['expired', 'refused', 'unavailable', 'other']),
  }),
  invite_link_opened: bot,
  invite_not_now: bot,
  invite_accept_started: bot,
  invite_not_eligible: bot,
  invite_bot_not_found: bot,
});

const entrypoint = member(['rail', 'sidebar', 'chooser', 'palette', 'bots_page', 'deep_link', 'onboarding']);
const creation = report({
  entrypoint,
  kind: member(['single-recipient', 'teammate', 'team-bot', 'group', 'template']),
});

export const botCreateReport = variants('action', {
  menu_opened: report({ entrypoint }),
  create_started: creation,
  create_failed: creation,
  browse_opened: report({ entrypoint: member(['new_bot_menu', 'sidebar', 'palette', 'team_page']) }),
  shared_bot_added: bot,
});

const suggestedRow = variants('source', {
  slack: report({}, { exact: true }),
  teams: report({}, { exact: true }),
  side_model: report(
    {
      suggestionId: plainToken,
      icon: member(SUGGESTION_ICONS),
    },
    { exact: true },
  ),
});

const usedSuggestion = report(
  { agentId, row: suggestedRow.accepts, position: positive, shownCount: whole },
  { where: ({ position, shownCount }) => position <= shownCount },
);

export const botSuggestionsReport = variants('action', {
  shown: usedSuggestion,
  clicked: usedSuggestion,
  submitted: usedSuggestion,
  hidden: report(
    { agentId, hiddenCount: whole, shownCount: whole },
    { where: ({ hiddenCount, shownCount }) => hiddenCount <= shownCount },
  ),
});
