/** The name under which every marketplace lists the plugin that reaches banks. */
export const FINANCE_PLUGIN = 'finance';
