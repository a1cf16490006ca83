import { createContext } from 'react';

/** What the page on which a plugin is shown decides for all of its controls. */
export interface PluginPage {
  /** What signing in is called there. */
  connectVerb: 'connect' | 'authorize';
  /** Whether a private account may be used, and not only that of an organization. */
  offersPersonalAccount: boolean;
}

export const PluginPageContext = createContext<PluginPage>({
  connectVerb: 'connect',
  offersPersonalAccount: true,
});
