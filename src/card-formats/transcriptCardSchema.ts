const payloadTypes = `
  app-secrets-request appearance-picker attachment auto-review-approval calendar-event canvas connector connector-grant
  connectors credential-request email-draft email-offer imessage-draft listener-connect local-tool-permission
  meeting-chat-draft meeting-join-consent mivren-agent mobile-tool-permission notifications-enable
  onepassword-connect permission-request phone-call scm-connect secret-request slack-connect slack-draft text
  user-form virtual-card-approval visualization widget bot-resources
  bot-template-share cookie-origin-approval publish-approval team-access`;

const eventTypes = `
  automation-changed bot-added bot-removed channel-connected channel-disconnected cloud-agent-launched
  desktop-goal dev-event name-changed person-added person-left person-removed task-changed team-bot-publish
  team-shared`;

const kindsOfOneType = ['user-attachment', 'mcp-app', 'notice', 'feedback', 'labeler-question', 'voice-call'];

const setOf = (words: string) => new Set(words.trim().split(/\s+/));

/** The types of each kind of entry that a card may claim. A card for any other would never be drawn. */
export const transcriptCardSchema: ReadonlyMap<string, ReadonlySet<string>> = new Map([
  ['send-message', setOf(payloadTypes)],
  ['event', setOf(eventTypes)],
  ...kindsOfOneType.map((kind) => [kind, setOf(kind)] as const),
]);
