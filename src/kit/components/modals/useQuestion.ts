import { useEffect, useRef, useState } from 'react';
import { useHandle } from '@/store/useHandle';
import { Ntrans } from '@/translations/Ntrans';
import type { Question } from '../../models/showGlobalConfirm';

/** Publishes the app's one alert and holds what it asks. */
export function useQuestion() {
  /** Still drawn while the alert closes. */
  const [question, setQuestion] = useState<Question>();
  const [visible, setVisible] = useState(false);
  const open = useRef<Question>(undefined);
  const answered = useRef<Question>(undefined);

  const [handle] = useState(() => {
    const close = () => {
      const closed = open.current;
      open.current = undefined;
      closed?.onClosed?.();
    };
    return {
      ask(next: Question) {
        close();
        open.current = next;
        setQuestion(next);
        setVisible(true);
      },
      hide() {
        close();
        setVisible(false);
      },
      close,
    };
  });

  useHandle('questionDialog', handle);
  useEffect(() => handle.close, [handle]);

  /** Runs the handler, then closes the alert, unless the handler has asked the next question. */
  const answer = (handler?: () => unknown) => {
    const asked = open.current;
    // A double click answers once.
    if (!asked || answered.current === asked) return;
    answered.current = asked;
    handler?.();
    setTimeout(() => {
      if (open.current === asked) handle.hide();
    }, 0);
  };

  const t = Ntrans.getAll();
  return {
    question,
    visible,
    hide: handle.hide,
    answer,
    isDelete: [t.delete, t.throw_away].some((text) => Ntrans.getT(text) === question?.okTitle),
  };
}
