import { BaseModal, type BaseModalProps } from './BaseModal';

interface NorimModalProps extends Omit<BaseModalProps, 'from'> {
  slideFromRight?: boolean;
}

/** The layer under the phone's sheets. */
export function NorimModal({ slideFromRight = false, ...rest }: NorimModalProps) {
  return <BaseModal {...rest} from={slideFromRight ? 'right' : 'bottom'} />;
}
