import { useEffect, useMemo, useState } from 'react';
import type { TimeZoneState } from '../../../contracts/host/desktopSettings.ts';
import { useTimeZoneOverride } from '../../client/preferences/useTimeZoneOverride.ts';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { SearchablePicker } from '../../settings-rows/picker/SearchablePicker.tsx';
import { SettingCard } from '../../settings-rows/SettingCard.tsx';
import { text } from './messages.ts';
import { AUTOMATIC, timeIn, timeZoneEntries } from './timeZones.ts';

const timeZoneRead = { name: 'time-zone', copy: text.timeZoneUnread };

export function TimeZoneSetting() {
  const say = useTranslate();
  const { timeZone } = useClient();
  const saving = useTimeZoneOverride();
  useEffect(() => void timeZone.load(), [timeZone]);
  const read = useStoreRead(timeZoneRead, timeZone.snapshots, () => void timeZone.retry());
  return (
    <SettingCard anchorId="timezone" failure={saving.failure !== null && say(text.notSaved)}>
      {read.inline({ value: (setting) => <TimeZonePicker setting={setting} saving={saving} /> })}
    </SettingCard>
  );
}

function TimeZonePicker({
  setting,
  saving,
}: {
  setting: TimeZoneState;
  saving: ReturnType<typeof useTimeZoneOverride>;
}) {
  const { say, locale } = useTexts();
  const { clock } = useClient();
  const [openedAtMs, setOpenedAtMs] = useState(0);
  const entries = useMemo(() => timeZoneEntries(setting, say), [setting, say]);
  const [chosen] = saving.pendingArgs ?? [setting.override];
  return (
    <SearchablePicker
      label={say(text.timeZone)}
      searchPlaceholder={say(text.searchTimeZone)}
      closeLabel={say(text.closeTimeZonePicker)}
      value={chosen ?? AUTOMATIC}
      entries={entries}
      onValueChange={(value) => saving.setOverride(value === AUTOMATIC ? null : value)}
      disabled={saving.isPending}
      onOpenChange={(isOpen) => isOpen && setOpenedAtMs(clock.now())}
      renderMeta={({ value }) => {
        const zone = value === AUTOMATIC ? setting.detected : value;
        return zone === null ? undefined : timeIn(zone, openedAtMs, locale);
      }}
      windowRows
      panelWidth={320}
    />
  );
}
