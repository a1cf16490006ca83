import { createIcon, evenOdd } from './createIcon.tsx';

export const CloseSmIcon = createIcon(
  'icon-close-sm',
  'M8.71 7.29L16.71 15.29A1 1 0 0 1 15.29 16.71L7.29 8.71A1 1 0 0 1 8.71 7.29zM16.71 8.71L8.71 16.71A1 1 0 0 1 7.29 15.29L15.29 7.29A1 1 0 0 1 16.71 8.71z',
);
export const CloseMdIcon = createIcon(
  'icon-close-md',
  'M6.71 5.29L18.71 17.29A1 1 0 0 1 17.29 18.71L5.29 6.71A1 1 0 0 1 6.71 5.29zM18.71 6.71L6.71 18.71A1 1 0 0 1 5.29 17.29L17.29 5.29A1 1 0 0 1 18.71 6.71z',
);
export const ChevronLeftSmIcon = createIcon(
  'icon-chevron-left-sm',
  'M14.71 8.71L10.71 12.71A1 1 0 0 1 9.29 11.29L13.29 7.29A1 1 0 0 1 14.71 8.71zM10.71 11.29L14.71 15.29A1 1 0 0 1 13.29 16.71L9.29 12.71A1 1 0 0 1 10.71 11.29z',
);
export const ChevronRightSmIcon = createIcon(
  'icon-chevron-right-sm',
  'M10.71 7.29L14.71 11.29A1 1 0 0 1 13.29 12.71L9.29 8.71A1 1 0 0 1 10.71 7.29zM14.71 12.71L10.71 16.71A1 1 0 0 1 9.29 15.29L13.29 11.29A1 1 0 0 1 14.71 12.71z',
);
export const ChevronDownSmIcon = createIcon(
  'icon-chevron-down-sm',
  'M8.71 9.29L12.71 13.29A1 1 0 0 1 11.29 14.71L7.29 10.71A1 1 0 0 1 8.71 9.29zM11.29 13.29L15.29 9.29A1 1 0 0 1 16.71 10.71L12.71 14.71A1 1 0 0 1 11.29 13.29z',
);
export const PlusSmIcon = createIcon(
  'icon-plus-sm',
  'M13 6L13 18A1 1 0 0 1 11 18L11 6A1 1 0 0 1 13 6zM18 13L6 13A1 1 0 0 1 6 11L18 11A1 1 0 0 1 18 13z',
);
export const RefreshIcon = createIcon(
  'icon-refresh',
  'M2 12A10 10 0 0 1 19.43 5.31A1 1 0 0 1 17.95 6.65A8 8 0 0 0 4 12A1 1 0 0 1 2 12zM22 3L22 8A1 1 0 0 1 20 8L20 3A1 1 0 0 1 22 3zM21 9L16 9A1 1 0 0 1 16 7L21 7A1 1 0 0 1 21 9zM19.35 5.23L21.66 7.25A1 1 0 0 1 20.34 8.75L18.03 6.73A1 1 0 0 1 19.35 5.23zM22 12A10 10 0 0 1 4.57 18.69A1 1 0 0 1 6.05 17.35A8 8 0 0 0 20 12A1 1 0 0 1 22 12zM2 21L2 16A1 1 0 0 1 4 16L4 21A1 1 0 0 1 2 21zM3 15L8 15A1 1 0 0 1 8 17L3 17A1 1 0 0 1 3 15zM4.65 18.77L2.34 16.75A1 1 0 0 1 3.66 15.25L5.97 17.27A1 1 0 0 1 4.65 18.77z',
);
export const CheckmarkIcon = createIcon(
  'icon-checkmark',
  'M5.71 11.79L10.21 16.29A1 1 0 0 1 8.79 17.71L4.29 13.21A1 1 0 0 1 5.71 11.79zM8.79 16.29L18.29 6.79A1 1 0 0 1 19.71 8.21L10.21 17.71A1 1 0 0 1 8.79 16.29z',
);
export const CheckmarkCircleFillIcon = createIcon(
  'icon-checkmark-circle-fill',
  evenOdd(
    'M2 12a10 10 0 1 1 20 0a10 10 0 1 1 -20 0zM8.21 11.49L10.58 13.86L15.77 8.32A1 1 0 0 1 17.23 9.68L11.33 15.98A1 1 0 0 1 9.89 16.01L6.79 12.91A1 1 0 0 1 8.21 11.49z',
  ),
);
export const InfoCircleFillIcon = createIcon(
  'icon-info-circle-fill',
  evenOdd(
    'M2 12a10 10 0 1 1 20 0a10 10 0 1 1 -20 0zM13 11.5L13 16A1 1 0 0 1 11 16L11 11.5A1 1 0 0 1 13 11.5zM10.85 8a1.15 1.15 0 1 1 2.3 0a1.15 1.15 0 1 1 -2.3 0z',
  ),
);
export const WarningFillIcon = createIcon(
  'icon-warning-fill',
  evenOdd(
    'M14.6 3.51L22.6 17.51A3 3 0 0 1 20 22H4A3 3 0 0 1 1.4 17.51L9.4 3.51A3 3 0 0 1 14.6 3.51zM13 9L13 13A1 1 0 0 1 11 13L11 9A1 1 0 0 1 13 9zM10.85 16.75a1.15 1.15 0 1 1 2.3 0a1.15 1.15 0 1 1 -2.3 0z',
  ),
);
export const WarningIcon = createIcon(
  'icon-warning',
  'M13 9L13 13A1 1 0 0 1 11 13L11 9A1 1 0 0 1 13 9zM10.9 17a1.1 1.1 0 1 1 2.2 0a1.1 1.1 0 1 1 -2.2 0z',
  evenOdd(
    'M14.6 3.51L22.6 17.51A3 3 0 0 1 20 22H4A3 3 0 0 1 1.4 17.51L9.4 3.51A3 3 0 0 1 14.6 3.51zM12.87 4.5L20.87 18.5A1 1 0 0 1 20 20H4A1 1 0 0 1 3.13 18.5L11.13 4.5A1 1 0 0 1 12.87 4.5z',
  ),
);
export const ClockIcon = createIcon(
  'icon-clock',
  'M13 7L13 12A1 1 0 0 1 11 12L11 7A1 1 0 0 1 13 7zM12.55 11.17L15.55 13.17A1 1 0 0 1 14.45 14.83L11.45 12.83A1 1 0 0 1 12.55 11.17z',
  evenOdd('M2 12a10 10 0 1 1 20 0a10 10 0 1 1 -20 0zM4 12a8 8 0 1 1 16 0a8 8 0 1 1 -16 0z'),
);
export const CreditcardFrontIcon = createIcon(
  'icon-creditcard-front',
  'M6.5 13h3a1 1 0 0 1 1 1v1a1 1 0 0 1 -1 1h-3a1 1 0 0 1 -1 -1v-1a1 1 0 0 1 1 -1z',
  evenOdd(
    'M4 4h16a3 3 0 0 1 3 3v10a3 3 0 0 1 -3 3h-16a3 3 0 0 1 -3 -3v-10a3 3 0 0 1 3 -3zM4 6h16a1 1 0 0 1 1 1v1a1 1 0 0 1 -1 1h-16a1 1 0 0 1 -1 -1v-1a1 1 0 0 1 1 -1zM4 11h16a1 1 0 0 1 1 1v5a1 1 0 0 1 -1 1h-16a1 1 0 0 1 -1 -1v-5a1 1 0 0 1 1 -1z',
  ),
);
export const ReceiptCheckIcon = createIcon(
  'icon-receipt-check',
  'M8.21 9.89L10.58 12.26L15.77 6.72A1 1 0 0 1 17.23 8.08L11.33 14.38A1 1 0 0 1 9.89 14.41L6.79 11.31A1 1 0 0 1 8.21 9.89z',
  evenOdd(
    'M5 2h14a2 2 0 0 1 2 2v16.6a1 1 0 0 1-1.5.87L17 20l-2.5 1.5L12 20l-2.5 1.5L7 20l-2.5 1.47A1 1 0 0 1 3 20.6V4a2 2 0 0 1 2-2zM5 4v14.9l2-1.2 2.5 1.5 2.5-1.5 2.5 1.5 2.5-1.5 2 1.2V4z',
  ),
);
