import { hostOfSite } from '../../commerce/vault/logins/sites.ts';

/** A site as people know it. */
export const siteTextOf = (site: string): string => hostOfSite(site) ?? site;
