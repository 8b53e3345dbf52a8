import { useEffect, useRef, useState } from 'react';
import { NorimTextField } from '@/forms/components/NorimTextField';
import type { InputHandle } from '@/forms/components/useInputHandle';
import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { showInAppNotification } from '@/kit/models/showBanner';
import { report } from '@/report';
import { Ntrans } from '@/translations/Ntrans';
import { sendFeedback } from '../../models/sendFeedback';

const t = Ntrans.getAll();
/** The sheet has come up by then. */
const FOCUS_AFTER_MS = 300;

interface FeedbackProps {
  text: string;
  onChange: (text: string) => void;
  onSent: () => void;
}

/** A few lines to the makers. What was typed stays until it has arrived. */
export function Feedback({ text, onChange, onSent }: FeedbackProps) {
  const [error, setError] = useState<string | null>(null);
  const [isLoading, setLoading] = useState(false);
  const field = useRef<InputHandle>(null);
  useEffect(() => {
    const timer = setTimeout(() => field.current?.focus(), FOCUS_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);

  const submit = async () => {
    if (isLoading) return;
    if (!text) return setError(Ntrans.getT(t.required));
    setError(null);
    setLoading(true);
    try {
      await sendFeedback(text);
      onSent();
      void showInAppNotification(Ntrans.getT(t.thank_you), Ntrans.getT(t.will_review_feedback));
    } catch (reason) {
      report(reason, 'sending feedback');
      setError(Ntrans.getT(t.norim_not_reached));
      setLoading(false);
    }
  };
  return (
    <>
      <NorimTextField
        multiline
        onRef={(handle) => {
          field.current = handle;
        }}
        placeholder={Ntrans.getT(t.pls_enter_feedback)}
        value={text}
        onChangeText={onChange}
        error={error}
      />
      <NorimOfficialButton
        text={Ntrans.getT(isLoading ? t.please_wait : t.submit_feedback)}
        onPress={submit}
        disabled={isLoading}
        isLoading={isLoading}
        top={16}
      />
    </>
  );
}
