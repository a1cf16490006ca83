import { use } from 'react';
import { useCommerceLanguage } from '../CommerceProvider.tsx';
import { buttonVariants } from '../design/Button.tsx';
import { Callout } from '../design/controls/Callout.tsx';
import { InPlaceModalContainer } from '../design/inPlaceContainer.tsx';
import { Modal } from '../design/modal/Modal.ts';
import { useTranslation } from '../texts/translation.tsx';
import { BillingPageContext } from './billingPage.ts';
import { text } from './messages.ts';

/** Says where a card is added, as this app takes none. */
export function CardsElsewhereDialog({ open, onClose }: { open: boolean; onClose(): void }) {
  const { t } = useTranslation();
  const language = useCommerceLanguage();
  return (
    <InPlaceModalContainer>
      {(container) => (
        <Modal open={open} onOpenChange={(isOpen) => !isOpen && onClose()} container={container}>
          <Modal.Content {...language} backdropClassName="zell-commerce">
            <Modal.Header>
              <Modal.Title>{t(text.title)}</Modal.Title>
            </Modal.Header>
            <Modal.Body>
              <CardsElsewhere />
            </Modal.Body>
          </Modal.Content>
        </Modal>
      )}
    </InPlaceModalContainer>
  );
}

export function CardsElsewhere() {
  const { t } = useTranslation();
  const billingPage = use(BillingPageContext);
  return (
    <Callout>
      <div className="zell-credits-elsewhere">
        <span>{t(text.addedElsewhere)}</span>
        {billingPage && (
          <a href={billingPage} className={buttonVariants({ size: 'sm' })}>
            {t(text.openBillingPage)}
          </a>
        )}
      </div>
    </Callout>
  );
}
