import type { Clock } from '../../foundation/clock.ts';
import { TambDomainError } from '../../foundation/errors/domainError.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import type { TitledLink } from '../../foundation/model/links/titledLinks.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { type ConnectorTools, connectorLinkTitleOf } from './connectorTitles.ts';
import { kestruneLinkTitleOf } from './kestruneTitles.ts';
import { cleanPreviewText } from './previewText.ts';
import { createSlots } from './slots.ts';

export interface TitleSources {
  mcp?: ConnectorTools;
  backend: BackendAccess;
  getAccountScope(): AccountScope | undefined;
}

export type ResolveTitle = (
  link: TitledLink,
  request: { accountScope: AccountScope | undefined; isStillBeforeHover(): boolean },
) => Promise<string | null>;

class TitleAbandoned extends TambDomainError {
  override name = 'TitleAbandoned';
}

const MOST_AT_ONCE = 4;
const TITLE_TIMEOUT_MS = 10_000;

/** Asks the system that owns a link for its title. A link that somebody points at goes first. */
export function createTitleResolver(
  { mcp, backend, getAccountScope }: TitleSources,
  clock: Clock,
): ResolveTitle {
  const inSlot = createSlots(MOST_AT_ONCE);
  const deadline = createDeadlinePolicy({ name: 'link-preview.title', timeoutMs: TITLE_TIMEOUT_MS, clock });
  const ask = async (link: TitledLink) =>
    (mcp && (await connectorLinkTitleOf(link, mcp))) ?? kestruneLinkTitleOf(link, backend);

  return async (link, { accountScope, isStillBeforeHover }) => {
    if (accountScope === undefined) return null;
    const requireSameAccount = () => {
      if (getAccountScope() !== accountScope) throw new TitleAbandoned('Another account is signed in now.');
    };
    return inSlot(async () => {
      requireSameAccount();
      const title = await deadline.run(() => ask(link));
      requireSameAccount();
      return cleanPreviewText(title ?? '', 'title') || null;
    }, isStillBeforeHover);
  };
}
