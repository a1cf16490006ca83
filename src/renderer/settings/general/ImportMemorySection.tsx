import { useState } from 'react';
import { useTypedForm } from '../../client/answers/useTypedForm.ts';
import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { SettingCard } from '../../settings-rows/SettingCard.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import { text } from './messages.ts';

const ImportMemoryDialog = lazyModule(() => import('../memory-import/ImportMemoryDialog.tsx')).component(
  (module) => module.ImportMemoryDialog,
);

export function ImportMemorySection() {
  const say = useTranslate();
  const { reports } = useClient();
  const [isOpen, setOpen] = useState(false);
  const [answer, setAnswer] = useTypedForm('memory-import', '');
  const start = () => {
    reports.reportMemoryImportAction({ action: 'start_import' });
    setOpen(true);
  };
  return (
    <SettingsSection anchorId="import-memory" title={say(text.import)}>
      <SettingCard anchorId="import-memory">
        <Button onClick={start}>{say(text.startImport)}</Button>
        {isOpen && (
          <ImportMemoryDialog answer={answer} onAnswerChange={setAnswer} onClose={() => setOpen(false)} />
        )}
      </SettingCard>
    </SettingsSection>
  );
}
