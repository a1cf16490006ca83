import type { SettingsAnchorId } from '../../foundation/deeplink/settingsAnchors.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { settingTexts } from './settingTexts.ts';

/** A request to bring a setting into view. Two requests for the same one differ in `arrival`, a time in ms. */
export interface SettingsFocus {
  anchor: SettingsAnchorId;
  arrival: number;
  /** A Bot or a web page has led here, perhaps while the user types: the focus stays off the control. */
  isUnasked?: boolean | undefined;
}

/** The parameters of a pane's view. */
export interface SettingsParams {
  focusSetting?: SettingsFocus | undefined;
}

/** The id of a setting's heading. */
export const anchorElementId = (anchorId: SettingsAnchorId): string => `setting-${anchorId}`;

/** The words that are registered for an anchor, in the language in use. */
export function useSettingText(anchorId: SettingsAnchorId) {
  const say = useTranslate();
  const { title, description } = settingTexts[anchorId] ?? {};
  return { title: title && say(title), description: description && say(description) };
}
