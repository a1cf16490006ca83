import type { ReactNode, Ref } from 'react';
import type { ShareParty } from '../../client/sharing/vocabulary.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useIsPendingShown } from './pendingIndicator.ts';
import './sharePanel.css';
import { text } from './team-access/messages.ts';

interface ShareRowProps {
  avatar: ReactNode;
  name: string;
  subtitle?: ReactNode;
  tooltip?: string | undefined;
  /** Takes the place of the subtitle. */
  failure?: string | undefined;
  pending?: { isPending: boolean; label: string; announcement: string };
  ref?: Ref<HTMLLIElement>;
  /** The controls. */
  children?: ReactNode;
}

/** Somebody or something in a list of the share surfaces. */
export function ShareRow({
  avatar,
  name,
  subtitle,
  tooltip,
  failure,
  pending,
  ref,
  children,
}: ShareRowProps) {
  const isPillShown = useIsPendingShown(pending?.isPending ?? false);
  const isBusy = pending !== undefined && (pending.isPending || isPillShown);
  return (
    <li ref={ref} className="tamb-share-row" data-busy={isBusy || undefined}>
      {avatar}
      <span className="tamb-share-row__words" title={tooltip}>
        <KitText level="body2" truncate>
          <bdi>{name}</bdi>
        </KitText>
        {failure ? (
          <KitText level="label" color="red" role="alert">
            {failure}
          </KitText>
        ) : (
          subtitle && (
            <KitText level="label" color="tertiary" truncate>
              <bdi>{subtitle}</bdi>
            </KitText>
          )
        )}
      </span>
      <span className="tamb-share-row__controls">
        {!isBusy && children}
        {isBusy && isPillShown && (
          <Button rounded size="sm" variant="secondary" disabled leadingIcon={<KitSpinner size="sm" />}>
            {pending.label}
          </Button>
        )}
      </span>
      {pending && (
        <span className="tamb-share-announcement" role="status">
          {isBusy && pending.announcement}
        </span>
      )}
    </li>
  );
}

export function ShareSectionLabel({ children, accessory }: { children: string; accessory?: ReactNode }) {
  return (
    <div className="tamb-share-label">
      <KitText as="h3" level="label" color="tertiary" weight="medium">
        {children}
      </KitText>
      {accessory && <span className="tamb-share-label__divider" aria-hidden />}
      {accessory}
    </div>
  );
}

/** What a list calls a person; the viewer is marked. */
export function usePersonName() {
  const say = useTranslate();
  return ({ name, email }: Pick<ShareParty, 'name' | 'email'>, isViewer = false): string => {
    if (isViewer) return name.trim() ? say(text.namedYou, { name }) : say(text.you);
    return name.trim() || email || say(text.unknownPerson);
  };
}
