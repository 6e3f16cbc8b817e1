import { StyleSheet, View } from 'react-native';
import { displayPersonName } from '@/domain/pair/persons';
import { myNuancesAnswerText, myNuancesQuestions } from '@/domain/questionnaire/questionnaire';
import type { MyNuances } from '@/domain/records/preferences';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Gender = string | null | undefined;

type Props = {
  profile: MyNuances;
  gender: Gender;
  partner?: MyNuances;
  partnerName: string;
  partnerGender: Gender;
};

/** Every question with what each of the two has said. */
export function Answers({ profile, gender, partner, partnerName, partnerGender }: Props) {
  return myNuancesQuestions.map(({ id, prompt }, index) => (
    <Card key={id} style={styles.question}>
      <Txt role="heading" size={18} weight="serif">
        {prompt}
      </Txt>
      <Said name="Ты" nuances={profile} index={index} gender={gender} />
      <Said name={displayPersonName(partnerName)} nuances={partner} index={index} gender={partnerGender} />
    </Card>
  ));
}

type SaidProps = { name: string; nuances?: MyNuances; index: number; gender: Gender };

function Said({ name, nuances, index, gender }: SaidProps) {
  const answer = nuances?.answers[index];
  return (
    <View>
      <Txt size={12} color={C.muted}>
        {name}
      </Txt>
      <Txt size={15} color={answer ? C.ink : C.muted}>
        {answer ? myNuancesAnswerText(answer, index, gender) : 'Ждём ответ'}
      </Txt>
    </View>
  );
}

const styles = StyleSheet.create({ question: { gap: 12, padding: 18 } });
