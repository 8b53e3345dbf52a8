import { Sheet } from '@/kit/components/modals/Sheet';
import { Ntrans } from '@/translations/Ntrans';
import { TeamInvitation } from '@/users/components/people/TeamInvitation';

interface InviteSheetProps {
  visible: boolean;
  onHide: () => void;
  onInvited: () => void;
}

export function InviteSheet({ visible, onHide, onInvited }: InviteSheetProps) {
  return (
    <Sheet size="small" visible={visible} title={Ntrans.getT(Ntrans.getAll().invite_user_to_your_team)} onHide={onHide}>
      <TeamInvitation
        onInvited={() => {
          onHide();
          onInvited();
        }}
      />
    </Sheet>
  );
}
