import { use } from 'react';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { text } from './messages.ts';

/** What each tool of an app may do is chosen on that app's own page. */
export function AppPermissionsCard() {
  const say = useTranslate();
  const openApps = use(ShellActionsContext)?.openCustomize;
  if (!openApps) return null;
  return (
    <SettingLine label={say(text.appPermissions)} description={say(text.appPermissionsDetail)}>
      <Button onClick={() => openApps()}>{say(text.openApps)}</Button>
    </SettingLine>
  );
}
