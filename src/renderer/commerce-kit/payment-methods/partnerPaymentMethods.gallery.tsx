import { type ReactNode, useEffect, useState } from 'react';
import { Row, Rows } from '../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import { useGalleryTheme } from '../../platform/gallery/useGalleryTheme.ts';
import { createCommerceClient } from '../client/commerceClient.ts';
import type { CommerceEdge } from '../client/commerceEdge.ts';
import { createPrepaidOnlyCommerceEdge } from '../client/prepaidOnlyEdge.ts';
import { CommerceProvider } from '../CommerceProvider.tsx';
import { CommerceRoot } from '../CommerceRoot.tsx';
import { Button } from '../design/Button.tsx';
import { createMemoryEdge } from '../wallet/memoryEdge.ts';
import { createPrepaidClient } from '../wallet/prepaidClient.ts';
import { StackedPaymentMethodsDialog } from './StackedDialog.tsx';
import type { PaymentMethodsMode } from './state.ts';

const section: GallerySection = {
  group: 'Partner’s kit',
  title: 'Payment methods',
  Content: () => (
    <Rows>
      <Row label="everyday">
        <Methods />
      </Row>
      <Row label="for a renewal that failed">
        <Methods mode="fix" answers={{ payFailedRenewal: async () => {} }} />
      </Row>
      <Row label="looked after elsewhere">
        <Methods isElsewhere />
      </Row>
    </Rows>
  ),
};
export default section;

function Methods(props: {
  mode?: PaymentMethodsMode;
  answers?: Partial<CommerceEdge>;
  isElsewhere?: boolean;
}): ReactNode {
  const { mode = 'manage', answers, isElsewhere = false } = props;
  const [isOpen, setIsOpen] = useState(false);
  const [{ wallet, client }] = useState(() => {
    const { edge } = createMemoryEdge();
    const cards = isElsewhere ? {} : edge.paymentMethods;
    return {
      wallet: createPrepaidClient({ edge }),
      client: createCommerceClient({ edge: { ...createPrepaidOnlyCommerceEdge(), ...cards, ...answers } }),
    };
  });
  useEffect(() => client.dispose, [client]);
  return (
    <CommerceRoot prepaidClient={wallet} themeType={useGalleryTheme()} onOpenUrl={() => {}}>
      <CommerceProvider client={client}>
        <Button onClick={() => setIsOpen(true)}>Payment methods</Button>
        <StackedPaymentMethodsDialog mode={mode} open={isOpen} onClose={() => setIsOpen(false)} />
      </CommerceProvider>
    </CommerceRoot>
  );
}
