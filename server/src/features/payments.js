'use strict';
// Payments through a store that accepts every payment. Each is prepared, verified and fulfilled once.
const { Refusal, ERROR } = require('../refusal');

const STATUS = { PREPARED: 0, VERIFIED: 1, FULFILLED: 2 };

function find(player, id) {
  const payment = (player.payments || []).find(known => known.payment_id === id);
  if (!payment) throw new Refusal(ERROR.PAYMENT_NOT_EXISTS, 'no such payment');
  return payment;
}

module.exports = {
  CPreparePayment({ ask, player, state }) {
    if (!ask.product_id) throw new Refusal(ERROR.PARAMETER, 'no product');
    const payment = {
      payment_id: `pay-${player.id}-${state.uniqueId('payment')}`,
      product_id: ask.product_id,
      player_id: player.id,
      platform: 3,
      status: STATUS.PREPARED,
      is_test: true,
    };
    (player.payments ??= []).push(payment);
    return { payment };
  },
  CVerifyPayment({ ask, player, state }) {
    const payment = find(player, ask.payment_id);
    if (payment.status === STATUS.FULFILLED) throw new Refusal(ERROR.PAYMENT_ALREADY_FULFILLED, 'already fulfilled');
    if (!ask.receipt || !ask.transaction_id) throw new Refusal(ERROR.PAYMENT_VERIFY, 'no receipt');
    const same = [...state.players.values()].flatMap(known => known.payments || [])
      .filter(other => other !== payment && other.transaction_id === ask.transaction_id);
    if (same.some(other => other.status === STATUS.FULFILLED))
      throw new Refusal(ERROR.PAYMENT_ALREADY_FULFILLED, 'already delivered');
    Object.assign(payment, {
      status: STATUS.VERIFIED,
      transaction_id: ask.transaction_id,
      iso_currency_code: ask.iso_currency_code,
      localized_price: ask.localized_price,
      price_u_s: ask.iso_currency_code === 'USD' && /^\d+(\.\d+)?$/.test(ask.localized_price) ? ask.localized_price : '0',
      is_duplicate: same.length > 0,
    });
    return { payment };
  },
  CFulfillPayment({ ask, player }) {
    const payment = find(player, ask.payment_id);
    payment.status = STATUS.FULFILLED;
    player.web_payments = (player.web_payments || []).filter(other => other.payment_id !== ask.payment_id);
    return { payment };
  },
  // Leaves out purchases from the web shop, because the game would deliver them twice.
  CListUnfulfilledPayments({ player }) {
    const onWeb = (player.web_payments || []).map(payment => payment.payment_id);
    const isOpen = payment => payment.status !== STATUS.FULFILLED && !onWeb.includes(payment.payment_id);
    return { payments: (player.payments || []).filter(isOpen) };
  },
  // Asked when the player restores purchases. What was bought for good never expires.
  CCheckSubPayments: ({ ask }) =>
    ask.receipt ? { subscriptions: [{ product_id: ask.product_id, remaining_time: 3e10 }] } : {},
  // Purchases made outside the app. The control command `buy` adds them.
  CGetTransaction: ({ player }) => ({ cpayment: player.web_payments || [] }),
};
