import type { AgentActivity } from '../../../contracts/coordinator/serverAgentState.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { translate } from '../../platform/messages/activeCatalog.ts';
import { text } from './messages.ts';

/** What a Bot is doing, ready to be put into words. */
export interface ActivityRecord {
  verb: string;
  textKind?: string;
  /** In English, or in the Bot's own words. Shown when the kind has no translation. */
  text: string;
  textParams?: { service?: string; name?: string };
  icon: string | { kind: 'connector'; service: string };
}

/** Phrasings of each kind. Where there are several, the draw picks one. */
const phrasesByKind = new Map<string, readonly MessageId[]>([
  ['working', [text.activityWorking]],
  ['thinking', [text.activityThinking, text.activityPondering]],
  ['searching', [text.activitySearching, text.activityLookingUp]],
  ['reading', [text.activityReading]],
  ['writing', [text.activityWriting]],
  ['running', [text.activityRunning]],
  ['computer', [text.activityComputer]],
  ['messaging', [text.activityMessaging]],
  ['connecting_app', [text.activityConnectingApp]],
]);

const familyOf = (verb: string, english: string, icon: string): ActivityRecord => ({
  verb,
  textKind: verb,
  text: english,
  icon,
});

const WORKING = familyOf('working', 'Working', 'wrench');
const MESSAGING = familyOf('messaging', 'Messaging', 'chat-bubble');

/** Activities by the tool's name, in lower case and without separators. */
const toolFamilies: readonly [RegExp, ActivityRecord][] = [
  [/^(?:sendtoagent|messagesubagent|posttogroupchat)$/, MESSAGING],
  [/^(?:await)?shell$/, familyOf('running', 'Running a command', 'terminal')],
  [/^(?:computer|screenshot|uimap)$|^browser/, familyOf('computer', 'Using the computer', 'device-desktop')],
  [/search|^find/, familyOf('searching', 'Searching', 'search')],
  [/^read|^webfetch$/, familyOf('reading', 'Reading', 'book-open')],
  [/^(?:write|edit|draft)/, familyOf('writing', 'Writing', 'pencil')],
];

/** A connector's tools are named `mcp_<service>_<tool>`. */
const CONNECTOR_TOOL = /^mcp(?:_+([^_]*)|$)/i;

function toolActivity(tool: string | undefined, connectorName: (service: string) => string): ActivityRecord {
  const connector = CONNECTOR_TOOL.exec(tool ?? '');
  if (tool && !connector) return WORKING;
  const identifier = connector?.[1];
  if (!tool || !identifier)
    return {
      verb: 'connecting',
      textKind: 'connecting_app',
      text: 'Connecting to a third party app',
      icon: 'plug',
    };
  const service = connectorName(identifier);
  return {
    verb: 'connecting',
    textKind: 'connecting_service',
    text: `Connecting to ${service}`,
    textParams: { service },
    icon: { kind: 'connector', service: tool },
  };
}

export interface ActivityWording {
  /** Name of the Bot that the activity's `target` names. */
  targetAgentName?: string;
  /** The Bot's own words go before ours. */
  isAgentStatusOn?: boolean;
  /** What people call the connector that a tool's name begins with. */
  connectorName?: (service: string) => string;
}

export function activityRecordOf(
  activity: AgentActivity,
  { targetAgentName: name, isAgentStatusOn, connectorName = (service) => service }: ActivityWording = {},
): ActivityRecord {
  const record = familyRecordOf(activity, connectorName);
  const detail = isAgentStatusOn && activity.detail?.trim();
  if (detail) return { verb: record.verb, text: detail, icon: record.icon };
  if (record !== MESSAGING || !name) return record;
  return { ...record, textKind: 'messaging_named', text: `Messaging ${name}`, textParams: { name } };
}

function familyRecordOf(
  { kind, tool }: AgentActivity,
  connectorName: (service: string) => string,
): ActivityRecord {
  if (kind === 'thinking') return familyOf('thinking', 'Thinking', 'brain');
  if (!tool) return WORKING;
  const name = tool.toLowerCase().replace(/[_-]/g, '');
  const family = CONNECTOR_TOOL.test(tool) ? undefined : toolFamilies.find(([pattern]) => pattern.test(name));
  return family?.[1] ?? toolActivity(tool, connectorName);
}

/** `phraseDraw` lies from 0 up to 1. */
export function formatActivityText(
  { textKind, text: english, textParams }: ActivityRecord,
  phraseDraw = 0,
): string {
  const { service, name } = textParams ?? {};
  if (textKind === 'connecting_service' && service) return translate(text.activityConnectingTo, { service });
  if (textKind === 'messaging_named' && name) return translate(text.activityMessagingNamed, { name });
  const phrases = phrasesByKind.get(textKind ?? '') ?? [];
  const phrase = phrases[Math.floor(phraseDraw * phrases.length)] ?? phrases[0];
  return phrase ? translate(phrase) : english;
}
