import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import {
  NATIVE_PLUGIN_IDS,
  NATIVE_PLUGINS,
  type NativePluginId,
  nativePluginIdOf,
} from '../../../foundation/model/connectors/nativePlugins.ts';
import { foldText } from '../../../foundation/searchWords.ts';
import type { CatalogEntry } from './catalogEntry.ts';
import { text } from './messages.ts';

interface NativeKind {
  displayName: MessageId;
  description: MessageId;
  /** Shown instead where the vault hands a login to the site itself. */
  brokeredDescription?: MessageId;
  category: MessageId;
  categoryKey: string;
  websiteUrl?: string;
  publisher: string;
  iconId?: string;
}

const kinds: Record<NativePluginId, NativeKind> = {
  onepassword: {
    displayName: text.onepassword,
    description: text.onepasswordDescription,
    brokeredDescription: text.onepasswordBrokered,
    category: text.security,
    categoryKey: 'SECURITY',
    websiteUrl: 'https://1password.com',
    publisher: '1Password',
  },
  email: {
    displayName: text.email,
    description: text.emailDescription,
    category: text.communication,
    categoryKey: 'COMMUNICATION',
    publisher: 'Orvo',
    iconId: 'orvoinbox',
  },
};

/** The catalogue's row of a connector that comes with the app. */
export function nativeConnectorDescriptor(
  say: Texts['say'],
  native: NativePluginId,
  { onePasswordBrokered = false } = {},
): CatalogEntry {
  const { brokeredDescription, categoryKey, websiteUrl, publisher, iconId, ...kind } = kinds[native];
  return {
    id: nativePluginIdOf(native),
    name: NATIVE_PLUGINS[native],
    displayName: say(kind.displayName),
    description: say((onePasswordBrokered && brokeredDescription) || kind.description),
    category: say(kind.category),
    categoryKey,
    categoryKeys: [categoryKey],
    ...(websiteUrl && { websiteUrl }),
    ...(iconId && { iconId }),
    publisher: { name: publisher.toLowerCase(), displayName: publisher },
    connectors: [],
    skills: [],
    native,
  };
}

/** The connectors whose name the query begins to spell, in any of the ways in which people write it. */
export function nativeKindsNamed(query: string, locale: string): NativePluginId[] {
  const spelled = (name: string) => foldText(name, locale).replaceAll(/[^\p{L}\p{N}]/gu, '');
  const wanted = spelled(query);
  if (wanted.length < 2) return [];
  return NATIVE_PLUGIN_IDS.filter((native) =>
    [native, NATIVE_PLUGINS[native]].some((name) => spelled(name).startsWith(wanted)),
  );
}
