/** A connector can be signed in to several accounts. This is the key of the one that the user hasn't named. */
export const DEFAULT_MCP_ACCOUNT_KEY = 'default';

/** "Work" and "work " are one account. Empty when the text names none. */
export const normalizeMcpAccountKey = (key: string): string => key.trim().toLowerCase();
