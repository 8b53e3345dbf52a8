import { useRef, useState } from 'react';
import { useIsOpen } from '@/kit/components/useIsOpen';
import type { ScreenNavigation } from '@/navigation/go';
import { openFolderFromOutside } from '@/navigation/openFolder';
import { report } from '@/report';
import { Ntrans } from '@/translations/Ntrans';
import type { Command } from '../../models/commands';

const t = Ntrans.getAll();

/** Long enough to read where one is taken. */
const BEFORE_FOLDER_MS = 1000;

interface Answer {
  text: string;
  /** It was none, and may be asked for again. */
  failed?: Command;
}

/** One question at a time, and each waiting ends in words or in a new folder. */
export function useAnswer(navigation: ScreenNavigation) {
  const [answer, setAnswer] = useState<Answer | null>(null);
  const [isThinking, setThinking] = useState(false);
  const isAsked = useRef(false);
  const isOpen = useIsOpen();

  const ask = async (command: Command) => {
    if (isAsked.current) return;
    isAsked.current = true;
    setAnswer(null);
    setThinking(true);
    const result = await command.run().then(
      (found): Answer | Exclude<typeof found, string | null> =>
        typeof found === 'string' ? { text: found } : (found ?? { text: t.board_not_generated, failed: command }),
      (error): Answer => {
        report(error, 'asking the assistant');
        return { text: t.assistant_silent, failed: command };
      },
    );
    if (!isOpen.current) return;
    if ('text' in result) {
      setAnswer(result);
    } else {
      setAnswer({ text: t.taking_you_to_board });
      await new Promise((read) => setTimeout(read, BEFORE_FOLDER_MS));
      // Whoever has left meanwhile finds the folder among the others.
      if (isOpen.current) openFolderFromOutside(navigation, result);
    }
    isAsked.current = false;
    setThinking(false);
  };
  return { answer, isThinking, ask: (command: Command) => void ask(command) };
}
