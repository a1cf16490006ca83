/** Where the Bots' own addresses are. The reserved domains stand until the service has its own. */
export const MAIL_DOMAINS = { production: 'orvobot.example', others: 'bots.example.test' } as const;
