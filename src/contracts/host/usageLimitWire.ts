// What the backend adds to the details of a refusal when the user's usage is spent.

/** Values of `rateLimitReason`. */
export const rateLimitReasons = ['weekly_usage', 'monthly_usage', 'spend_limit'] as const;

/** Value of `usageLimitType`: the usage that comes with the subscription, which begins anew at `nextResetAt`. */
export const INCLUDED_USAGE_OF_BOTS = 'tamb_included';
