import { report } from '@/report';
import { showInAppAlert, showInAppNotification } from './showBanner';
import { showGlobalConfirm } from './showGlobalConfirm';

interface Question {
  message?: string;
  okTitle: string;
  /** Once it is done. */
  said: string;
  write: () => Promise<unknown>;
  onDone: () => void;
}

/** Before a change of what everybody sees. Tools of the template administrators speak English. */
export function askToChange({ message = 'ARE YOUR SURE? ', okTitle, said, write, onDone }: Question): void {
  const onOk = async () => {
    try {
      await write();
      void showInAppNotification(said);
      onDone();
    } catch (error) {
      report(error, 'changing a template');
      void showInAppAlert('Error', 'The change was refused');
    }
  };
  showGlobalConfirm({ message, okTitle, onOk });
}
