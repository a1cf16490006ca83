/** Beside a call's own arguments: the account that its page shows. */
export const SHOWN_ACCOUNT = 'shownAccount';
