import { use } from 'react';
import { buttonVariants } from '../design/Button.tsx';
import { Callout } from '../design/controls/Callout.tsx';
import { useTranslation } from '../texts/translation.tsx';
import { BillingPageContext } from './billingPage.ts';
import { text } from './messages.ts';

/** Says where to add cards when that isn't possible here. */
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
