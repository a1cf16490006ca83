import { use } from 'react';
import { SETTINGS_ANCHORS, type SettingsAnchorId } from '../../foundation/deeplink/settingsAnchors.ts';
import { lazy } from '../../foundation/lazy.ts';
import { searchWords } from '../../foundation/searchWords.ts';
import { useAccessFlag } from '../client/account/access.ts';
import { THREADS_GATE } from '../client/activity/threadMarks.ts';
import { useFeatureGate } from '../client/experiments/featureGates.ts';
import type { PaletteCommand, UseCommands } from '../client/paletteCommand.ts';
import { ShellActionsContext } from '../client/shellActions.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { settingTexts } from '../settings-rows/settingTexts.ts';
import { text } from './views/overlay/messages.ts';
import { panes } from './panes.ts';

const anchors = Object.keys(SETTINGS_ANCHORS) as SettingsAnchorId[];

/** The settings as a whole, and each one that has its words registered. */
export const useCommands: UseCommands = () => {
  const say = useTranslate();
  const openSettings = use(ShellActionsContext)?.openSettings;
  const hasThreads = useFeatureGate(THREADS_GATE);
  const isSpeechHidden = useAccessFlag('speechUiHidden');
  if (!openSettings) return [];
  const settings = anchors.flatMap((anchor): PaletteCommand[] => {
    const words = settingTexts[anchor];
    const entry = panes.find(({ pane }) => pane === SETTINGS_ANCHORS[anchor].pane);
    const isAbsent = anchor === 'threads' ? !hasThreads : anchor === 'microphone' && isSpeechHidden;
    if (!words || words.isPassing || !entry || isAbsent) return [];
    // There are some hundred settings, and nobody needs their keywords before the palette opens.
    const keywords = lazy(() => [
      anchor,
      say(entry.title),
      say(text.settings),
      ...[words.description, words.searchText].flatMap((more) => (more ? searchWords(say(more)) : [])),
    ]);
    return [
      {
        id: `setting:${anchor}`,
        get label() {
          return say(words.title);
        },
        icon: entry.icon,
        get keywords() {
          return keywords();
        },
        get breadcrumb() {
          return [say(entry.title), say(words.title)];
        },
        keepsStage: true,
        run: () => openSettings({ pane: entry.pane, anchor }),
      },
    ];
  });
  return [
    {
      id: 'settings',
      label: say(text.settings),
      icon: 'cog',
      keywords: ['settings', 'preferences', 'options'],
      shortcut: { hotkey: 'mod+comma', group: 'general' },
      keepsStage: true,
      run: () => openSettings({ pane: 'general', anchor: null }),
    },
    ...settings,
  ];
};
