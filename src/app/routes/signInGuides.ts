/** What features tell people who haven't signed in yet. */
export const fetchPaymentWalkthrough = () =>
  import('@/payments/PaymentWalkthrough').then(({ PaymentWalkthrough }) => PaymentWalkthrough);
