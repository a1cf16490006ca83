import { existsSync } from 'node:fs';
import { join } from 'node:path';

/** The settings of Quick Chat, in the user's data folder. */
export const quickChatFileIn = (userData: string): string => join(userData, 'quick-chat.json');

/** Before the settings are read. Whoever has never switched it on has no such file. */
export const mayHaveQuickChat = (userData: string): boolean => existsSync(quickChatFileIn(userData));
