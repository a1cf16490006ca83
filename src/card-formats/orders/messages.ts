import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const paymentTexts = defineMessages({
  shipsNothing: 'Pay {amount} to {merchant} on {site} with {payment}. Nothing will be shipped.',
  shipsNothingWithItem:
    'Pay {amount} to {merchant} on {site} for {item} with {payment}. Nothing will be shipped.',
  noAddress: 'Pay {amount} to {merchant} on {site} with {payment}. No shipping address is given.',
  noAddressWithItem:
    'Pay {amount} to {merchant} on {site} for {item} with {payment}. No shipping address is given.',
  address: 'Pay {amount} to {merchant} on {site} with {payment}. Ships to {address}.',
  addressWithItem: 'Pay {amount} to {merchant} on {site} for {item} with {payment}. Ships to {address}.',
});

export const chargeTexts = defineMessages({
  shipsNothing: '{merchant} charges {amount} on {site}. Nothing will be shipped.',
  shipsNothingWithItem: '{merchant} charges {amount} on {site} for {item}. Nothing will be shipped.',
  noAddress: '{merchant} charges {amount} on {site}. No shipping address is given.',
  noAddressWithItem: '{merchant} charges {amount} on {site} for {item}. No shipping address is given.',
  address: '{merchant} charges {amount} on {site}. Ships to {address}.',
  addressWithItem: '{merchant} charges {amount} on {site} for {item}. Ships to {address}.',
});
