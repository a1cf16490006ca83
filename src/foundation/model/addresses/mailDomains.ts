/** The domains of the Bots' own addresses. Reserved ones are used until the service has its own. */
export const MAIL_DOMAINS = { production: 'orvobot.example', others: 'bots.example.test' } as const;
