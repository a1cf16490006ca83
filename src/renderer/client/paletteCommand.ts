import type { IconName } from '../platform/ui-kit/icon/namedIcons.ts';

/** The keys of a command. The shortcuts panel lists them under the command's label. */
export interface CommandShortcut {
  /** Such as "mod+shift+n"; see `platform/input/hotkeyText.ts`. */
  hotkey: string;
  group: 'general' | 'chats' | 'navigation';
}

export interface PaletteCommand {
  id: string;
  label: string;
  icon: IconName;
  keywords: readonly string[];
  detail?: string;
  /** `developer` marks the developers' commands. */
  group?: string;
  /** The way to a setting, shown in place of the label. */
  breadcrumb?: readonly string[];
  /** The palette's tab that lists this command's children. */
  rootTab?: string;
  /** Commands of a submenu. With a list, even an empty one, the command opens that and doesn't run. */
  children?: readonly PaletteCommand[];
  placeholder?: string;
  emptyLabel?: string;
  emptyHint?: string;
  /** Makes the submenu from what is typed, in place of filtering `children`. */
  resolveChildren?(query: string): readonly PaletteCommand[];
  /** Whether it is the current choice. */
  isActive?: boolean;
  /** What covers the chat, such as the settings, stays open when the command runs. */
  keepsStage?: boolean;
  shortcut?: CommandShortcut;
  /** The palette has opened, and lists the command. */
  noteShown?(): void;
  run(): void;
}

/**
 * A feature brings commands by exporting `useCommands` from a `commands.ts` at the top of its folder, or of a folder
 * of the shell. The hook runs inside the shell for as long as the window is open, so it should import little.
 */
export type UseCommands = () => readonly PaletteCommand[];
