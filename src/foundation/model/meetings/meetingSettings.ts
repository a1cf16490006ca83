import { isKeyOf } from '../../validate/records.ts';

const DESCRIPTORS = {
  interactive: {
    label: 'Interactive mode',
    isOnByDefault: false,
    canTurnOnInCall: false,
    canTurnOffInCall: false,
  },
  shouldCameraOn: {
    label: 'Camera',
    // If nobody has said whether it is on, it must still be possible to turn it off.
    isOnByDefault: true,
    canTurnOnInCall: false,
    canTurnOffInCall: true,
  },
};

export type MeetingSettingName = keyof typeof DESCRIPTORS;
/** A missing value means the default. */
export type MeetingSettings = { [Name in MeetingSettingName]?: boolean | undefined };
export interface MeetingSetting {
  name: MeetingSettingName;
  value: boolean;
}

const isName = (text: string): text is MeetingSettingName => isKeyOf(DESCRIPTORS, text);
const names = Object.keys(DESCRIPTORS).filter(isName);
const onOrOff = (value: boolean) => (value ? 'on' : 'off');

const isOn = (settings: MeetingSettings, name: MeetingSettingName) =>
  settings[name] ?? DESCRIPTORS[name].isOnByDefault;

const setOf = (settings: MeetingSettings): MeetingSetting[] =>
  names.flatMap((name) => (settings[name] === undefined ? [] : [{ name, value: settings[name] }]));

const settingsOf = (entries: readonly MeetingSetting[]): MeetingSettings =>
  Object.fromEntries(entries.map(({ name, value }) => [name, value]));

const changes = (current: MeetingSettings, change: MeetingSettings) =>
  setOf(change).filter(({ name, value }) => value !== isOn(current, name));

const canChangeInCall = ({ name, value }: MeetingSetting) =>
  value ? DESCRIPTORS[name].canTurnOnInCall : DESCRIPTORS[name].canTurnOffInCall;

const rejoinMessage = ({ name, value }: MeetingSetting) =>
  `${DESCRIPTORS[name].label} can't be turned ${onOrOff(value)} mid-meeting. Leave the meeting and join it again to turn it ${onOrOff(value)}.`;

/** How a Bot takes part in a meeting, and what of it can change during the call. */
export const OrvoBotMeetingSettingsState = {
  names,
  isName,
  isOn,
  setOf,
  settingsOf,
  changes,
  canChangeInCall,
  rejoinMessage,
  rejoinMessages: new Set(
    names.flatMap((name) => [true, false].map((value) => rejoinMessage({ name, value }))),
  ),
  resolved: (settings: MeetingSettings) =>
    settingsOf(names.map((name) => ({ name, value: isOn(settings, name) }))),
  picked: (settings: MeetingSettings) => settingsOf(setOf(settings)),
  isEmpty: (settings: MeetingSettings) => setOf(settings).length === 0,
  nonDefaultDescriptions: (settings: MeetingSettings) =>
    changes({}, settings).map(({ name, value }) => `${DESCRIPTORS[name].label} ${onOrOff(value)}`),
  refusedInCall: (status: string, current: MeetingSettings, change: MeetingSettings) =>
    status === 'JOINING' || status === 'LIVE'
      ? changes(current, change).find((entry) => !canChangeInCall(entry))
      : undefined,
  inCallPart: (change: MeetingSettings) => settingsOf(setOf(change).filter(canChangeInCall)),
  turnedOn: (settings: MeetingSettings) => names.find((name) => settings[name] === true),
  userChatOnlyMessage: (name: MeetingSettingName) =>
    `Only the user's own chat with you can turn ${DESCRIPTORS[name].label.toLowerCase()} on, not a meeting or another wake. Leave ${name} out.`,
};
