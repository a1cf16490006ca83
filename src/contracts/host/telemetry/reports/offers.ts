import {
  REFERRAL_PAGE_REASONS,
  REFERRAL_SHARE_CHANNELS,
  UPDATE_PROMPT_ACTIONS,
  UPDATE_PROMPT_KINDS,
  UPDATE_PROMPT_SURFACES,
  USAGE_WARNING_ACTIONS,
} from '../../reportValues.ts';
import { report, variants } from '../reportShape.ts';
import { agentId, atLeast0, member, optional, textLike } from '../rules.ts';

export const updatePromptReport = report({
  surface: member(UPDATE_PROMPT_SURFACES),
  action: member(UPDATE_PROMPT_ACTIONS),
  kind: member(UPDATE_PROMPT_KINDS),
  targetVersion: optional(textLike(/^\d{1,9}(?:\.\d{1,9}){1,3}(?:-[0-9A-Za-z.-]{1,32})?$/)),
});

export const usageWarningReport = report({
  action: member(USAGE_WARNING_ACTIONS),
  thresholdPercent: (value): value is number => atLeast0(value) && value > 0 && value <= 100,
  policy: member(['single', 'double']),
});

const codeId = textLike(/^[\w-]{1,64}$/);

export const referralReport = variants('action', {
  page_viewed: report({ reason: member(REFERRAL_PAGE_REASONS) }),
  code_created: report({ codeId }),
  code_shared: report({ codeId, shareChannel: member(REFERRAL_SHARE_CHANNELS) }),
});

const entry = member(['limits', 'one_time']);
const step = member(['limits', 'consent', 'result']);

export const trainingOptInReport = variants('kind', {
  shown: report({ entry, step }),
  action: report({
    entry,
    step,
    action: member(['reset_limits', 'upgrade', 'allow', 'no_thanks', 'dismiss', 'done']),
    dismissVia: optional(member(['close', 'escape', 'outside_press'])),
  }),
  optin_result: report({
    entry,
    result: member(['reset_performed', 'saved_no_reset', 'error']),
    errorKind: optional(member(['refused', 'failed', 'signed_out'])),
  }),
  offer_read: report({
    offer: member(['available', 'prompt_seen', 'unavailable']),
    durationMs: atLeast0,
  }),
});

export const flightBookOnClickReport = report(
  {
    surface: member(['flight_card', 'order_card']),
    link: member(['airline_checkout', 'google_flights_search', 'airline_site']),
    checkout: member(['ready', 'pending', 'unavailable', 'failed', 'not_requested']),
  },
  { where: ({ link, checkout }) => (link === 'airline_checkout') === (checkout === 'ready') },
);

export const shoppingCardActionReport = report({
  action: member(['buy_now', 'follow_up', 'photo_enlarged', 'details_opened']),
  surface: member(['card', 'stage', 'cart']),
  agentId: optional(agentId),
});

export const sidebarActionReport = report({
  action: member(['collapsed', 'expanded', 'resized', 'bot_pinned', 'bot_unpinned', 'section_created']),
  entrypoint: member(['sidebar', 'rail', 'command', 'menu', 'drag']),
});
