/** All that a Bot may ask of the app. Whatever grants or destroys something is only shown to the user. */
import { languagePreference, themePreference } from '../../../contracts/host/desktopSettings.ts';
import type { SettingsAnchorId } from '../../../foundation/deeplink/settingsAnchors.ts';
import { AGENT_PANE_TABS } from '../../../foundation/model/bots/agentPane.ts';
import { choice } from '../../../foundation/validate/namedValidators.ts';
import type { RpcValidator } from '../../../foundation/validate/rpcValidator.ts';
import { texts, translate } from '../../platform/messages/activeCatalog.ts';
import type { Client } from '../client.ts';
import { text } from './messages.ts';
import type { InAppRequest } from './outcomes.ts';

export interface SettingBinding {
  kind: 'setting';
  anchor: SettingsAnchorId;
  isValid(value: string): boolean;
  show(value: string): string;
  /** Whether only the user may change the setting, without a suggested value. */
  isGuarded?: true;
  inPlace?: {
    read(client: Client): string | null;
    apply(client: Client, value: string): Promise<unknown>;
  };
}

export interface NavigateBinding {
  kind: 'navigate';
  route: 'marketplace' | 'sidebar' | 'thread';
  isValid(value: string): boolean;
}

type Binding = SettingBinding | NavigateBinding | { kind: 'start'; target: 'voice-call' };

function changeable<Value extends string>(
  anchor: SettingsAnchorId,
  form: RpcValidator<Value>,
  how: {
    show(value: Value): string;
    read(client: Client): Value | null;
    apply(client: Client, value: Value): Promise<unknown>;
  },
): SettingBinding {
  const checked = (value: string) => {
    const result = form.check(value, []);
    if (!result.ok) throw new Error(`The setting ${anchor} has no such value.`);
    return result.value;
  };
  return {
    kind: 'setting',
    anchor,
    isValid: (value) => form.check(value, []).ok,
    show: (value) => how.show(checked(value)),
    inPlace: { read: how.read, apply: (client, value) => how.apply(client, checked(value)) },
  };
}

const guarded = (anchor: SettingsAnchorId): SettingBinding => ({
  kind: 'setting',
  anchor,
  isGuarded: true,
  isValid: () => true,
  show: String,
});

const settings: readonly SettingBinding[] = [
  changeable('theme', themePreference, {
    show: (theme) => translate(text[theme]),
    read: ({ theme }) => theme.snapshots.get().preference,
    apply: ({ theme }, preference) => theme.choose(preference),
  }),
  changeable('bot-color', choice('on', 'off'), {
    show: (state) => translate(text[state]),
    // Null means that it was never chosen, which is off.
    read: ({ botColorInChat }) => (botColorInChat.snapshots.get() ? 'on' : 'off'),
    apply: ({ botColorInChat }, state) => botColorInChat.setEnabled(state === 'on'),
  }),
  changeable('language', languagePreference, {
    show: (tag) =>
      tag === 'system'
        ? translate(text.system)
        : (new Intl.DisplayNames(texts.get().locale, { type: 'language' }).of(tag) ?? tag),
    read: ({ language }) => language.snapshots.get().preference,
    apply: ({ language }, preference) => language.setPreference(preference),
  }),
  // The time zone moves every routine, so it is left to the user.
  {
    kind: 'setting',
    anchor: 'timezone',
    isValid: (zone) => Intl.supportedValuesOf('timeZone').includes(zone),
    show: String,
  },
  ...(['local-execution', 'egress-routing', 'update-computer', 'reset-computer'] as const).map(guarded),
];

export const paneTabOf = (value: string | undefined) => AGENT_PANE_TABS.find((tab) => tab === value);

const navigations: readonly NavigateBinding[] = [
  { kind: 'navigate', route: 'marketplace', isValid: () => false },
  { kind: 'navigate', route: 'sidebar', isValid: (tab) => paneTabOf(tab) !== undefined },
  { kind: 'navigate', route: 'thread', isValid: (id) => /^[^\s/\\]{1,200}$/.test(id) },
];

const SETTING_PREFIX = 'settings:';

export function resolveInAppAction({ id, value }: InAppRequest): Binding | 'unknown-action' | 'bad-value' {
  if (id === 'voice-call') return value === undefined ? { kind: 'start', target: id } : 'bad-value';
  const binding = id.startsWith(SETTING_PREFIX)
    ? settings.find(({ anchor }) => SETTING_PREFIX + anchor === id)
    : navigations.find(({ route }) => route === id);
  if (!binding) return 'unknown-action';
  return value === undefined || binding.isValid(value) ? binding : 'bad-value';
}
