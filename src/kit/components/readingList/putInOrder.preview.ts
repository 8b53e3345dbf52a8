export { putInOrder } from './putInOrder.web';
