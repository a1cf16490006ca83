import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  label: 'Shipment from {merchant}',
  order: 'Order <0>{orderNumber}</0>',
  itemsAndMore: '{label} and {more} more',
  itemTimes: '{quantity} × {title}',
  arriving: 'Arriving {date}',
  now_arriving: 'Now arriving {date}',
  trackOn: 'Track on {carrier}',
  track: 'Track package',
  ordered: { text: 'Ordered', context: 'stage of a shipment' },
  shipped: { text: 'Shipped', context: 'stage of a shipment' },
  out_for_delivery: { text: 'Out for delivery', context: 'stage of a shipment' },
  delayed: { text: 'Delayed', context: 'stage of a shipment' },
  delivered: { text: 'Delivered', context: 'stage of a shipment' },
  returned: { text: 'Returned', context: 'stage of a shipment' },
  cancelled: { text: 'Cancelled', context: 'stage of a shipment' },
  updatedBelow: 'Updated below',
});
