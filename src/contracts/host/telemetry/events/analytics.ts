import { errorClass, errorTag, type EventTable, id, number, token } from '../eventFields.ts';
import { flag } from '../rules.ts';

const artifact = { artifact_type: token, artifact_id: id };
const placed = { ...artifact, surface: token, in_group_chat: flag };
const miniChat = { subject_kind: token, artifact_id: id };
const creation = { entrypoint: token, kind: token };
const bot = { agent_id: id };
const shared = { ...bot, audience: token };

/** What people do in the app. These have no level, and an account can opt out of them. */
export const ANALYTICS_EVENT_CATALOG = {
  'tamb.artifact.opened': { ...placed, age_minutes: number },
  'tamb.artifact.revisited_from_library': { ...artifact, age_minutes: number },
  'tamb.artifact.edit_attempted': { ...placed, can_edit: flag, trigger: token },
  'tamb.artifact.edit_saved': placed,
  'tamb.artifact.link_copied': { ...artifact, visibility: token, method: token },
  'tamb.mini_chat.toggled': { ...miniChat, is_expanded: flag, unread_count: number },
  'tamb.mini_chat.reply_read': { ...miniChat, surface: token, reply_count: number },

  'tamb.bot_create.menu_opened': { entrypoint: token },
  'tamb.bot_create.started': creation,
  'tamb.bot_create.failed': creation,
  'tamb.bot_create.browse_opened': { entrypoint: token },
  'tamb.bot_create.shared_bot_added': bot,

  'tamb.bot_share.opened': shared,
  'tamb.bot_share.link_copied': shared,
  'tamb.bot_share.intro_dismissed': shared,
  'tamb.bot_share.access_changed': { ...shared, change: token, principal_kind: token, role: token },
  'tamb.bot_share.write_failed': { ...shared, reason: token },
  'tamb.bot_share.invite_sent': { ...bot, via: token },
  'tamb.bot_share.invite_link_opened': bot,
  'tamb.bot_share.invite_dialog_shown': { ...bot, preview: token },
  'tamb.bot_share.invite_not_now': bot,
  'tamb.bot_share.invite_accept_started': bot,
  'tamb.bot_share.invite_accept_succeeded': { ...bot, already: flag },
  'tamb.bot_share.invite_accept_failed': { ...bot, reason: token },
  'tamb.bot_share.invite_not_eligible': bot,
  'tamb.bot_share.invite_bot_not_found': bot,

  'tamb.bot_suggestions': {
    action: token,
    agent_id: id,
    surface: token,
    scope: token,
    suggestion_id: id,
    source: token,
    icon: token,
    position: number,
    hidden_count: number,
    shown_count: number,
  },

  'tamb.desktop.referral_page_viewed': { eligible: flag, reason: token },
  'tamb.desktop.bonfire.code_created': { code_id: id },
  'tamb.desktop.referral_code_shared': { code_id: id, share_channel: token },

  // The service reads these three in camel case.
  'tamb.training_opt_in_upsell.shown': { entry: token, step: token },
  'tamb.training_opt_in_upsell.action': { entry: token, step: token, action: token, dismissVia: token },
  'tamb.training_opt_in_upsell.optin_result': { entry: token, result: token, errorKind: token },
  'tamb.training_opt_in_upsell.offer_read': { offer: token, durationMs: number },

  'tamb.diagram.rendered': {
    engine: token,
    diagram_type: token,
    outcome: token,
    fallback_reason: token,
    error_class: errorClass,
  },

  'tamb.desktop.notification.permission': {
    os_permission: token,
    os_setting: token,
    macos_alert_setting: token,
    unknown_reason: token,
    read_error: errorTag,
    trigger: token,
    previous_os_permission: token,
  },
} as const satisfies EventTable;
