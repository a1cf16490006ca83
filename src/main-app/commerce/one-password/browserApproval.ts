import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { BrowserApproval } from '../../../contracts/host/onePassword.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { accessRequestReferenceOf } from '../../../foundation/model/connectors/onePasswordLinks.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { CONSENT_WAIT_MS } from './oauthFlow.ts';

const APPROVAL_PAGE = '/orvo-bot/onepassword/approve';

interface BrowserApprovalDeps {
  websiteUrl: string;
  openBrowser(url: string): Promise<void>;
  clock: Clock;
  log(line: string): void;
}

function approvalPageOf(
  websiteUrl: string,
  { accessRequestId, appLink }: ArgsOf<'approveOnePasswordInBrowser'>,
): string | null {
  const reference = accessRequestReferenceOf(appLink);
  if (reference === null) return null;
  const page = new URL(APPROVAL_PAGE, websiteUrl);
  page.hash = new URLSearchParams({
    access_request_reference: reference,
    access_request_id: accessRequestId,
  }).toString();
  return page.href;
}

/** Where 1Password isn't installed, the user decides on its website. One request waits at a time. */
export function createBrowserApprovals({ websiteUrl, openBrowser, clock, log }: BrowserApprovalDeps) {
  const wait = createDeadlinePolicy({
    name: 'tamb-onepassword-approval',
    timeoutMs: CONSENT_WAIT_MS,
    clock,
  });
  let pending: { accessRequestId: string; settle(result: BrowserApproval): void } | null = null;

  const settle = (result: BrowserApproval) => {
    const settled = pending;
    pending = null;
    settled?.settle(result);
  };

  return {
    /** Never rejects. */
    async approve(request: ArgsOf<'approveOnePasswordInBrowser'>): Promise<BrowserApproval> {
      settle({ status: 'superseded' });
      const url = approvalPageOf(websiteUrl, request);
      if (url === null) {
        log('onepassword: approval link has no access request reference');
        return { status: 'unopened' };
      }
      const result = Promise.withResolvers<BrowserApproval>();
      const own = { accessRequestId: request.accessRequestId, settle: result.resolve };
      pending = own;
      try {
        return await wait.run(() => {
          Promise.try(openBrowser, url).catch((error: unknown) => {
            log(`onepassword: browser approval failed to open (${errorLogTag(error)})`);
            result.resolve({ status: 'unopened' });
          });
          return result.promise;
        });
      } catch (error) {
        log(`onepassword: browser approval wait ended (${errorLogTag(error)})`);
        return { status: 'timeout' };
      } finally {
        if (pending === own) pending = null;
      }
    },
    deliver({ accessRequestId, status, error }: { accessRequestId: string } & BrowserApproval): void {
      if (pending?.accessRequestId === accessRequestId) settle({ status, ...(error && { error }) });
    },
    /** For an account that leaves. */
    forget: () => settle({ status: 'superseded' }),
  };
}
