import type { CanvasShareAccess } from '../../../contracts/host/pages.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { AddPeopleField } from './AddPeopleField.tsx';
import { text } from './messages.ts';
import {
  OwnerRow,
  PeopleFieldNote,
  PeopleMark,
  PeopleRow,
  PeopleRowPlaceholder,
  PersonAccessMenu,
} from './parts.tsx';
import { type PeopleChange, principalKeyOf } from './planAccess.ts';
import { usePrincipals } from './usePrincipals.ts';

export interface PeopleListProps {
  access: CanvasShareAccess;
  /** Why nobody can be added. */
  lockedReason: string | null;
  isBusy: boolean;
  onChange(change: PeopleChange): void;
}

/** Lists by name who can see a canvas. */
export function PeopleList({ access, lockedReason, isBusy, onChange }: PeopleListProps) {
  const say = useTranslate();
  const { isLoading, listed, candidates } = usePrincipals(access);
  return (
    <section className="tamb-page-share__people" aria-label={say(text.whoCanView)}>
      <KitText as="h3" level="label" weight="medium" color="secondary">
        {say(text.whoCanView)}
      </KitText>
      {lockedReason ? (
        <PeopleFieldNote reason={lockedReason} />
      ) : (
        <AddPeopleField
          candidates={candidates}
          isBusy={isBusy || isLoading}
          onAdd={(principal) => onChange({ kind: 'add', principal })}
        />
      )}
      <ul>
        <OwnerRow />
        {isLoading
          ? access.principals.map((principal) => (
              <PeopleRowPlaceholder key={principalKeyOf(principal)} hasDetail />
            ))
          : listed.map((one) => (
              <PeopleRow
                key={principalKeyOf(one.principal)}
                leading={<PeopleMark known={one} />}
                title={one.name}
                detail={one.detail}
                trailing={
                  <PersonAccessMenu
                    name={one.name}
                    isBusy={isBusy}
                    onRemove={() => onChange({ kind: 'remove', principal: one.principal })}
                  />
                }
              />
            ))}
      </ul>
    </section>
  );
}

/** Keeps the list's place while it is read. */
export function PeopleFieldPlaceholder() {
  const say = useTranslate();
  return (
    <section className="tamb-page-share__people" aria-label={say(text.whoCanView)} aria-busy aria-disabled>
      <KitText as="h3" level="label" weight="medium" color="secondary">
        {say(text.whoCanView)}
      </KitText>
      <i className="tamb-page-share__holder" data-shape="field" />
      <ul>
        <OwnerRow />
      </ul>
    </section>
  );
}
