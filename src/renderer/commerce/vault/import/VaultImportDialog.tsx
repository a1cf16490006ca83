import { type ReactNode, useRef } from 'react';
import { KitDialogAction } from '../../../platform/app-kit/dialog/actions.tsx';
import { KitRow } from '../../../platform/app-kit/rows/KitRow.tsx';
import { KitTile } from '../../../platform/app-kit/rows/KitTile.tsx';
import { KitList } from '../../../platform/app-kit/surface/KitList.tsx';
import { KitSurface } from '../../../platform/app-kit/surface/KitSurface.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { FileInput } from '../../../platform/ui-kit/fields/FileInput.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import { VaultDialog, VaultDialogFace } from '../parts/VaultDialog.tsx';
import './importDialog.css';
import { text } from './messages.ts';
import type { ImportPreview } from './previewItems.ts';
import { SOURCE_TEXTS, statusTextOf } from './statusTexts.ts';
import { type ImportStage, type ImportSummary, useVaultImport, type VaultImport } from './useVaultImport.ts';

const TITLES = { choosing: text.title, preview: text.title, running: text.progress, summary: text.summary };

/** Takes logins and cards over from another password manager. */
export function VaultImportDialog({ onClose }: { onClose(): void }) {
  const say = useTranslate();
  const run = useVaultImport();
  const { stage } = run;
  return (
    <VaultDialog
      title={say(TITLES[stage.kind])}
      isBusy={stage.kind === 'running'}
      holdsInput={stage.kind === 'preview'}
      onClose={onClose}
    >
      {stage.kind === 'choosing' && <ChoosingFace stage={stage} run={run} />}
      {stage.kind === 'preview' && <PreviewFace stage={stage} run={run} />}
      {stage.kind === 'running' && <RunningFace stage={stage} run={run} />}
      {stage.kind === 'summary' && <SummaryFace summary={stage.summary} onClose={onClose} />}
    </VaultDialog>
  );
}

interface FaceProps<Kind extends ImportStage['kind']> {
  stage: Extract<ImportStage, { kind: Kind }>;
  run: VaultImport;
}

function ChoosingFace({ stage: { problem, isReading = false }, run }: FaceProps<'choosing'>) {
  const say = useTranslate();
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <VaultDialogFace
      actions={
        <KitDialogAction
          variant="primary"
          leadingIcon="file-text"
          isPending={isReading}
          pendingLabel={say(text.checking)}
          onClick={() => chooser.current?.click()}
        >
          {say(text.choose)}
        </KitDialogAction>
      }
    >
      <div
        className="tamb-vault-import"
        onDragOver={(event) => event.preventDefault()}
        onDrop={(event) => {
          event.preventDefault();
          run.takeFile(event.dataTransfer.files[0]);
        }}
      >
        <PasteTaker run={run} />
        <KitText as="p" color="secondary">
          {say(text.intro)}
        </KitText>
        {run.cardsEnabled && (
          <KitText as="p" color="secondary">
            {say(text.cards)}
          </KitText>
        )}
        <KitText as="p" level="label" color="tertiary">
          {say(text.dropHint)}
        </KitText>
        {problem && (
          <KitText as="p" role="alert" color="red">
            {say(problem)}
          </KitText>
        )}
        <FileInput
          ref={chooser}
          accept=".csv,text/csv"
          aria-label={say(text.file)}
          onPick={([file]) => run.takeFile(file)}
        />
      </div>
    </VaultDialogFace>
  );
}

/** Hears a paste anywhere in the dialog, since nothing in it can be typed into. */
function PasteTaker({ run }: { run: VaultImport }) {
  const attach = (element: HTMLElement | null) => {
    const dialog = element?.closest<HTMLElement>('[role="dialog"]');
    const onPaste = (event: ClipboardEvent) => {
      const pasted = event.clipboardData;
      event.preventDefault();
      event.stopPropagation();
      if (pasted?.files[0]) run.takeFile(pasted.files[0]);
      else run.takeText(pasted?.getData('text/plain') ?? '');
    };
    dialog?.addEventListener('paste', onPaste);
    return () => dialog?.removeEventListener('paste', onPaste);
  };
  return <span ref={attach} hidden />;
}

/** More would only slow the dialog down. */
const MOST_SHOWN = 300;

function PreviewFace({ stage: { format, lines }, run }: FaceProps<'preview'>) {
  const say = useTranslate();
  const count = lines.filter(({ item }) => item).length;
  return (
    <VaultDialogFace
      actions={
        <>
          <KitDialogAction variant="ghost" autoFocus={count === 0} onClick={run.restart}>
            {say(text.another)}
          </KitDialogAction>
          {count > 0 && (
            <KitDialogAction
              variant="primary"
              autoFocus
              aria-description={say(text.start)}
              onClick={({ currentTarget }) => {
                // The focus doesn't go to the button that stops the import: the same Enter might press it.
                currentTarget.closest<HTMLElement>('[role="dialog"]')?.focus();
                void run.start(lines);
              }}
            >
              {say(text.startCount, { 0: count })}
            </KitDialogAction>
          )}
        </>
      }
    >
      <div className="tamb-vault-import">
        <KitText as="p" color="secondary" role="status">
          {say(SOURCE_TEXTS[format])}
          {count === 0 && <br />}
          {count === 0 && say(text.nothing)}
        </KitText>
        <PreviewList
          label={say(text.items)}
          items={lines.map(({ preview }) => ({ preview, detail: say(statusTextOf(preview.status)) }))}
        />
      </div>
    </VaultDialogFace>
  );
}

const KIND_ICONS: Record<ImportPreview['kind'], IconName> = {
  login: 'key',
  card: 'credit-card',
  other: 'file-text',
};

interface PreviewListProps {
  label: string;
  items: readonly { preview: ImportPreview; detail: string }[];
  /** The second line says what went wrong, in the place of the user's name. */
  isFailed?: boolean;
}

function PreviewList({ label, items, isFailed = false }: PreviewListProps) {
  const say = useTranslate();
  if (items.length === 0) return null;
  return (
    <KitSurface surface="elevated" className="tamb-vault-import__items">
      <KitList label={label} role="list" layout="media" divided>
        {items.slice(0, MOST_SHOWN).map(({ preview, detail }) => (
          <div role="listitem" key={preview.row}>
            <KitRow
              isListed
              icon={<KitTile icon={KIND_ICONS[preview.kind]} />}
              title={preview.primary || say(text.row, { 0: preview.row })}
              detail={isFailed ? detail : preview.secondary}
              copyDir="auto"
              trailing={
                !isFailed && (
                  <KitText level="label" color={preview.status.kind === 'invalid' ? 'red' : 'tertiary'}>
                    {detail}
                  </KitText>
                )
              }
            />
          </div>
        ))}
      </KitList>
      {items.length > MOST_SHOWN && (
        <KitText as="p" level="label" color="tertiary" className="tamb-vault-import__more">
          {say(text.more, { count: items.length - MOST_SHOWN })}
        </KitText>
      )}
    </KitSurface>
  );
}

function RunningFace({ stage: { total, isStopping }, run }: FaceProps<'running'>) {
  const say = useTranslate();
  return (
    <VaultDialogFace
      actions={
        <KitDialogAction isPending={isStopping} pendingLabel={say(text.stopping)} onClick={run.stop}>
          {say(text.stop)}
        </KitDialogAction>
      }
    >
      <div className="tamb-vault-import">
        <progress aria-label={say(text.progress)} max={total} value={run.done} />
        <KitText as="p" level="label" color="secondary" role="status">
          {say(text.importing, { done: run.done, total })}
        </KitText>
      </div>
    </VaultDialogFace>
  );
}

function SummaryFace({ summary, onClose }: { summary: ImportSummary; onClose(): void }) {
  const say = useTranslate();
  const { logins, cards, duplicates, vaultFull, failed, isWhole } = summary;
  return (
    <VaultDialogFace
      actions={
        <KitDialogAction variant="primary" autoFocus onClick={onClose}>
          {say(text.done)}
        </KitDialogAction>
      }
    >
      <div className="tamb-vault-import" role="status">
        <SummaryLine icon="check-circle" tone="green">
          {say(cards > 0 ? text.importedBoth : text.importedLogins, { logins, cards })}
        </SummaryLine>
        {duplicates > 0 && <SummaryLine icon="copy">{say(text.skipped, { duplicates })}</SummaryLine>}
        {vaultFull > 0 && (
          <SummaryLine icon="exclamation-circle" tone="red">
            {say(text.full, { vaultFull })}
          </SummaryLine>
        )}
        {failed.length > 0 && (
          <SummaryLine icon="exclamation-circle" tone="red">
            {say(text.failed, { 0: failed.length })}
          </SummaryLine>
        )}
        {!isWhole && (
          <SummaryLine icon="exclamation-triangle" tone="yellow">
            {say(text.stopped)}
          </SummaryLine>
        )}
        <PreviewList
          isFailed
          label={say(text.failedItems)}
          items={failed.map(({ preview, message }) => ({
            preview,
            detail: message ?? say(statusTextOf(preview.status)),
          }))}
        />
      </div>
    </VaultDialogFace>
  );
}

interface SummaryLineProps {
  icon: IconName;
  tone?: 'green' | 'red' | 'yellow';
  children: ReactNode;
}

const SummaryLine = ({ icon, tone, children }: SummaryLineProps) => (
  <p className="tamb-vault-import__line" data-tone={tone}>
    <Icon name={icon} size="sm" aria-hidden />
    {children}
  </p>
);
