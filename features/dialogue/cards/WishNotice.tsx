import { useContext } from 'react';
import { TextGenderContext } from '@/cloud/account/useGenderText';
import { useApp } from '@/store/storeContext';
import { DialogueSummaryCard, type EventCardProps } from './DialogueSummaryCard';
import { wishCardContent } from './eventContents';

/** The wishes that one partner has added in a day. Nothing once they are all gone. */
export function WishNotice(props: EventCardProps) {
  const { state } = useApp();
  const { role, gender, partnerGender } = useContext(TextGenderContext);
  const { message } = props;
  const content = wishCardContent(
    state,
    message,
    message.wishDigest?.author === role ? gender : partnerGender,
  );
  return content && <DialogueSummaryCard {...content} {...props} />;
}
