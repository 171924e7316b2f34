export const Checkout = () => <div class="purchase" />
