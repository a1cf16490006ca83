import { existsSync } from 'node:fs';
import { join } from 'node:path';

/** The settings of Quick Chat, in the user's data folder. */
export const quickChatFileIn = (userData: string): string => join(userData, 'quick-chat.json');

/** Works before the settings are read: the file exists only if Quick Chat was ever switched on. */
export const mayHaveQuickChat = (userData: string): boolean => existsSync(quickChatFileIn(userData));
