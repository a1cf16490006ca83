import { useEffect, useState } from 'react';
import { useAction } from '../../../client/actions/useAction.ts';
import { useClient } from '../../../client/useClient.tsx';
import { bundleIdOfApp } from '../../../computer/permissions/deviceApps.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { useDeviceToolRowControl } from '../deviceToolRow.tsx';
import { type AppleDataApp, macAppTexts, TOOLS_OF_APP } from '../macApps.ts';
import { text } from '../messages.ts';
import { MacDetailSection, MacStatusPill } from '../pieces.tsx';

/** The page of an app whose data one permission of macOS opens. */
export function DeviceToolAppDetail({ app }: { app: AppleDataApp }) {
  const say = useTranslate();
  const { control, failureNote, opensSettings } = useDeviceToolRowControl(
    app,
    <MacStatusPill status="connected" />,
  );
  return (
    <>
      <MacDetailSection label={say(text.access)}>
        <SettingLine
          label={say(text.thisMac)}
          description={opensSettings && say(text.settingsHint)}
          failure={failureNote}
        >
          {control}
        </SettingLine>
        <AlwaysAllowedRow app={app} />
      </MacDetailSection>
      <MacDetailSection label={say(text.tools)}>
        {TOOLS_OF_APP[app].map((tool) => (
          <SettingLine key={tool} label={say(tool)} />
        ))}
      </MacDetailSection>
    </>
  );
}

/** Shown only where Bots may use the app itself without asking. */
function AlwaysAllowedRow({ app }: { app: AppleDataApp }) {
  const say = useTranslate();
  const { desktop } = useClient();
  const [allowed, setAllowed] = useState<readonly { bundleId: string; name?: string }[]>([]);
  useEffect(
    () => reportOutcome('computer-use-apps', desktop.listComputerUseAllowedApps().then(setAllowed)),
    [desktop],
  );
  const { dispatch, isPending, failure } = useAction((bundleId: string) =>
    desktop.revokeComputerUseAllowedApp({ bundleId }).then(setAllowed),
  );
  const bundleId = bundleIdOfApp(app);
  if (!allowed.some((one) => one.bundleId === bundleId)) return null;
  return (
    <SettingLine
      label={say(text.alwaysAllowed)}
      description={say(text.alwaysAllowedDetail, { name: say(macAppTexts(app).name) })}
      failure={failure !== null && say(text.saveFailed)}
    >
      <Button size="sm" isPending={isPending} onClick={() => dispatch(bundleId)}>
        {say(text.remove)}
      </Button>
    </SettingLine>
  );
}
