import { keepBrowser } from './phone';

keepBrowser();
