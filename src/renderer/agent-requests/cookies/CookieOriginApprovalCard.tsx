import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { text as answerText } from '../../chat/answers/messages.ts';
import { RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import { RequestDisclosure } from '../../chat/answers/RequestDisclosure.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { SettledLine } from '../../chat/answers/SettledLine.tsx';
import { WholeText } from '../../chat/answers/WholeText.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Checkbox } from '../../platform/ui-kit/choices/Checkbox.tsx';
import { settledStatusOf } from '../local-tools/actionSummary.ts';
import './cookies.css';
import { text } from './messages.ts';

interface CookieSite {
  profileId: string;
  profileDisplayName: string;
  origin: string;
}

function readSite(item: unknown): CookieSite[] {
  if (!isUnknownRecord(item) || typeof item.origin !== 'string') return [];
  const profileDisplayName = typeof item.profileDisplayName === 'string' ? item.profileDisplayName : '';
  return [{ profileId: String(item.profileId), profileDisplayName, origin: item.origin }];
}

export function CookieApprovalEntry({ entry }: CardViewProps<SendMessageEntry>) {
  const { status, items } = isUnknownRecord(entry.message.approval) ? entry.message.approval : {};
  return (
    <RequestEntry entry={entry}>
      <CookieOriginApprovalCard
        entryId={entry.id}
        status={String(status)}
        sites={Array.isArray(items) ? items.flatMap(readSite) : []}
      />
    </RequestEntry>
  );
}

/** Only informs: this app copies no cookies, so the answer is given elsewhere. */
function CookieOriginApprovalCard({
  entryId,
  status,
  sites,
}: {
  entryId: string;
  status: string;
  sites: CookieSite[];
}) {
  const say = useTranslate();
  if (status !== 'pending') {
    const { label, outcome } = settledStatusOf(status);
    return (
      <SettledLine outcome={outcome} label={say(label)} detail={say(text.siteCount, { count: sites.length })}>
        <CookieSiteList sites={sites} isChecked={outcome === 'granted'} />
      </SettledLine>
    );
  }
  const actions = (
    <>
      <Button variant="primary" disabled>
        {say(text.allowOnce)}
      </Button>
      <Button disabled>{say(text.alwaysAllow)}</Button>
      <Button variant="ghost" disabled>
        {say(text.deny)}
      </Button>
    </>
  );
  return (
    <RequestCard icon="globe" title={say(text.title)} actions={actions}>
      <RequestText>{say(text.description)}</RequestText>
      <RequestDisclosure entryId={entryId} label={say(text.viewSites)}>
        <CookieSiteList sites={sites} isChecked />
      </RequestDisclosure>
      <RequestText>{say(answerText.readOnly)}</RequestText>
    </RequestCard>
  );
}

const CookieSiteList = ({ sites, isChecked }: { sites: CookieSite[]; isChecked: boolean }) =>
  [...Map.groupBy(sites, ({ profileId }) => profileId)].map(([profileId, items]) => {
    const name = items[0]?.profileDisplayName || undefined;
    return (
      <div key={profileId} className="tamb-cookie-sites" role="group" aria-label={name}>
        {name && <h4 dir="auto">{name}</h4>}
        {items.map(({ origin }, index) => (
          <label key={index}>
            <Checkbox size="sm" checked={isChecked} disabled />
            <WholeText isInline>{origin}</WholeText>
          </label>
        ))}
      </div>
    );
  });
