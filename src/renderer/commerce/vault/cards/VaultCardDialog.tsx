import { type RefObject, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import type { CardPhoto } from '../../../../contracts/host/cardPhotos.ts';
import { VAULT_LENGTHS, type VaultCredential } from '../../../../contracts/host/vault.ts';
import { ChatDropOverlay } from '../../../chat/composer/intake/ChatDropOverlay.tsx';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import type { CardFields as ReadFields } from '../../forms/card-photos/cardPhotoFields.ts';
import { changesByRead } from '../../forms/card-photos/changesByRead.ts';
import { PhotoFillBoundary } from '../../forms/card-photos/PhotoFillBoundary.tsx';
import { type PhotoFill, usePhotoFill } from '../../forms/card-photos/usePhotoFill.ts';
import { ItemRemoval } from '../parts/ItemRemoval.tsx';
import { useItemDraft } from '../parts/useItemDraft.ts';
import { useItemSave } from '../parts/useItemSave.ts';
import { ItemForm, VaultDialog } from '../parts/VaultDialog.tsx';
import { BillingFields } from './BillingFields.tsx';
import './cardDialog.css';
import { CardFill } from './CardFill.tsx';
import { CardFields } from './CardForm.tsx';
import { type BillingChoice, cardProblemsOf, savedBillingOf, savedCardValuesOf } from './cardForm.ts';
import { cardTitleOf } from './cardTitle.ts';
import { cardWarningOf } from './cardWarning.ts';
import { text } from './messages.ts';
import { createCardSaver } from './saveCard.ts';
import { CardScanFace } from './scan/CardScanFace.tsx';
import { text as scanText } from './scan/messages.ts';

export type VaultCardTarget =
  { kind: 'add'; initialFiles?: readonly File[] } | { kind: 'edit'; credential: VaultCredential };

interface VaultCardDialogProps {
  target: VaultCardTarget;
  isUnasked?: boolean;
  /** Hears of the card before the dialog closes. */
  onSaved?(card: VaultCredential): void;
  onClose(): void;
}

interface CardChoices {
  billing: BillingChoice;
  /** What photos or the camera have filled. */
  lastRead: ReadFields;
}

/** Takes a payment card into the vault, or changes one that is there. */
export function VaultCardDialog({ target, isUnasked, onSaved, onClose }: VaultCardDialogProps) {
  const say = useTranslate();
  const { orvoBotVault, clock } = useClient();
  const saved = target.kind === 'edit' ? target.credential : undefined;
  const contacts = useStore(orvoBotVault.savedAddresses);
  const draft = useItemDraft<CardChoices>(
    `vault-card:${saved?.id ?? ''}`,
    saved ? savedCardValuesOf(saved) : {},
  );
  const { values, choices } = draft;
  const leave = () => {
    draft.forget();
    onClose();
  };
  const { saving, save } = useItemSave({ onSaved, onClose: leave });
  const [saveCard] = useState(() => createCardSaver(orvoBotVault));
  const billing = choices.billing ?? (saved ? savedBillingOf(saved, contacts) : { kind: 'none' });
  const [triedAtMs, setTriedAtMs] = useState<number>();
  const [scanning, setScanning] = useState<'card' | 'other-side'>();
  /** The photos of what the camera has read last. */
  const [scanPhotos, setScanPhotos] = useState<readonly CardPhoto[]>([]);
  const canAct = !saving.isSaving;
  const fields = useRef<HTMLDivElement>(null);
  const firstField = () => fields.current?.querySelector<HTMLInputElement>('input[name]');

  function take(changes: FormValues, lastRead: ReadFields) {
    draft.store.write(changes);
    draft.choose({ lastRead });
  }
  const photoFill = usePhotoFill({
    canAct,
    currentValues: draft.store.read,
    onFill(read) {
      setScanPhotos([]);
      take(changesByRead({ read, lastRead: choices.lastRead, values: draft.store.read() }), read);
    },
  });
  const warning = cardWarningOf({ scannedSides: scanPhotos.length, fill: photoFill, values });
  const fill: PhotoFill = {
    ...photoFill,
    // A further photo shows the same card if its back was asked for, or if the last photo is still being read.
    add: (files, options = { replaces: warning?.mode !== 'add' && photoFill.status.kind !== 'reading' }) =>
      photoFill.add(files, options),
  };
  const { add } = fill;
  const [initialFiles] = useState(target.kind === 'add' ? target.initialFiles : undefined);
  useEffect(() => {
    if (initialFiles) add(initialFiles, { replaces: true });
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- they are the first photos, and no later ones
  }, [initialFiles]);

  const isNew = !saved;
  const problemsAt = (nowMs: number) => cardProblemsOf({ values, billing, isNew, nowMs });
  const errors = new Map(
    triedAtMs === undefined
      ? []
      : [...problemsAt(triedAtMs)].map(([id, problem]) => [id, say(problem, { most: VAULT_LENGTHS.part })]),
  );

  function takeScan(read: ReadFields, photos: CardPhoto[]) {
    const before = draft.store.read();
    if (scanning === 'other-side') {
      // The second side only fills what the first one left empty.
      const added = Object.fromEntries(Object.entries(read).filter(([id]) => !before[id]));
      take(added, { ...choices.lastRead, ...added });
    } else take(changesByRead({ read, lastRead: choices.lastRead, values: before }), read);
    photoFill.clear();
    setScanPhotos(photos);
    setScanning(undefined);
  }
  function submit() {
    const nowMs = clock.now();
    setTriedAtMs(nowMs);
    if (problemsAt(nowMs).size > 0) return;
    save(() => saveCard({ values, billing, ...(saved && { saved }) }));
  }

  const name = saved?.card && { cardTitle: cardTitleOf(saved.card, say), last4: saved.card.last4 };
  const title = say(scanning ? scanText.title : name ? text.editCard : text.newCard, name);
  return (
    <VaultDialog
      title={title}
      isBusy={saving.isSaving}
      holdsInput
      isTyped={draft.isTyped}
      isUnasked={isUnasked}
      // Skips the buttons above the fields, which fill in a new card.
      initialFocus={() => {
        const field = firstField();
        // For a saved card, this is the expiry. It is full, so nothing could be typed after it.
        if (saved) field?.select();
        return field ?? true;
      }}
      onClose={leave}
    >
      {scanning ? (
        <CardScanFace
          earlierPhotos={scanning === 'other-side' ? scanPhotos : []}
          lastRead={choices.lastRead}
          wants={{ code: !values['cc_csc'], name: !values['cc_name'] }}
          onRead={takeScan}
          onTypeIn={() => {
            flushSync(() => setScanning(undefined));
            firstField()?.focus();
          }}
        />
      ) : (
        <ItemForm
          label={title}
          saving={saving}
          saveLabel={say(text.saveCard)}
          removal={
            saved && (
              <ItemRemoval
                id={saved.id}
                label={say(text.removeCard, name)}
                question={{ title: text.removeTitle, description: text.removeDescription }}
                disabled={!canAct}
                onRemoved={leave}
              />
            )
          }
          onSubmit={submit}
          onCancel={leave}
        >
          <MaybeBoundary ref={fields} fill={isNew ? fill : undefined}>
            {isNew && (
              <CardFill {...{ fill, warning, scanPhotos }} lastRead={choices.lastRead} onScan={setScanning} />
            )}
            <CardFields
              {...{ values, errors }}
              saved={saved?.card}
              disabled={!canAct}
              onChange={(id, value) => draft.store.write({ [id]: value })}
            />
            <BillingFields
              {...{ draft, values, billing, contacts, canAct, errors }}
              onBillingChange={(chosen) => draft.choose({ billing: chosen })}
            />
          </MaybeBoundary>
        </ItemForm>
      )}
    </VaultDialog>
  );
}

interface MaybeBoundaryProps {
  ref: RefObject<HTMLDivElement | null>;
  fill: PhotoFill | undefined;
  children: React.ReactNode;
}

function MaybeBoundary({ ref, fill, children }: MaybeBoundaryProps) {
  const fields = (
    <div ref={ref} className="tamb-form-fields">
      {children}
    </div>
  );
  return fill ? (
    <PhotoFillBoundary fill={fill} overlay={<ChatDropOverlay form="vault" />}>
      {fields}
    </PhotoFillBoundary>
  ) : (
    fields
  );
}
