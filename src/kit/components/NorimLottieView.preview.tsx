export { NorimLottieView } from './NorimLottieView.web';
