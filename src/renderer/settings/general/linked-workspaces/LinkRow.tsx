import type { ReactNode } from 'react';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import type { LinkState } from './linkState.ts';
import { holdText } from './linkTexts.ts';
import { text } from './messages.ts';

interface LinkRowProps {
  state: LinkState<unknown>;
  label: string;
  detail: ReactNode;
  /** Shown while nothing is linked. */
  emptyDetail: string;
  failure: ReactNode;
  /** The control that starts a link. */
  children: ReactNode;
}

/** Offers to make a link, or says what holds it back. */
export function LinkRow({ state, label, detail, emptyDetail, failure, children }: LinkRowProps) {
  const say = useTranslate();
  const openLink = useLinkOpener();
  if (state.kind === 'not-linked') return <SettingLine label={label} description={say(text.notLinked)} />;
  if (state.kind !== 'held')
    return (
      <SettingLine
        label={label}
        description={detail || (state.kind === 'linkable' && emptyDetail)}
        failure={failure}
      >
        {children}
      </SettingLine>
    );
  const { adminPageUrl } = state.hold;
  return (
    <SettingLine label={label} description={holdText(say, state.hold)}>
      {adminPageUrl !== null && (
        <Button onClick={() => openLink(adminPageUrl)}>{say(text.openAdminPage)}</Button>
      )}
    </SettingLine>
  );
}
