/** First names that nearly always say whether somebody is a woman or a man; of all others nobody can tell. */
const names = {
  female: `abigail ada adele agatha agnes aisha alexandra alice alicia alison alma amanda amelia amina amy anastasia
    andrea angela angelica anita ann anna anne annette annie antonia astrid audrey barbara beatrice beatriz bella bernadette
    beth betty birgit brenda bridget brigitte camila camille carla carmen carol caroline catherine cecilia celeste celia
    charlotte chiara chloe christina christine clara clarissa claudia colette constance cora cordelia cynthia daisy daphne
    deborah delia denise diana diane dolores dora doris dorothy edith eileen elaine eleanor elena elise eliza elizabeth ella
    ellen eloise elsa elsie emilia emily emma erica erika esther eva eve evelyn fatima fiona flora florence frances
    francesca freya frida gabriela gabrielle genevieve georgia gertrude gina gisela giulia gloria grace greta gretchen gwen
    hanna hannah harriet hazel heather heidi helen helena helga henrietta hilda ida imogen ines inga ingrid irene iris isabel
    isabella isabelle isolde ivy jacqueline jane janet janice jennifer jenny jessica joan joanna josephine joyce juanita
    judith julia juliet juliette karen karin katarina kate katherine kathleen katie khadija kirsten lara laura lauren leah
    leila lena lillian lily linda lisa lola louisa louise lucia lucille lucy lydia mabel madeleine magda maggie maja margaret
    margot maria marianne marie marina marjorie marlene marta martha martina mary matilda maud maya megan mei melanie
    melissa mercedes mia michelle mildred miriam molly monica monique nadia nancy naomi natalia natalie natasha nina nora
    olga olivia ophelia patricia paula pauline penelope petra phoebe phyllis priya rachel ramona rebecca regina renata rita
    roberta rosa rosalind rose rosemary ruth sabine sabrina sally samantha sandra sara sarah scarlett selma serena sheila
    shirley sigrid simone sofia sonia sophia sophie stella stephanie susan susanna suzanne sylvia tamara tanya tatiana
    teresa thea theresa tina trudy ursula valentina valerie vanessa vera veronica victoria viola violet virginia vivian
    wanda wendy wilhelmina winifred yasmin yvette yvonne zelda zoe`,
  male: `aaron abdul abel abraham adam adrian ahmed alan albert aldo alejandro alexander alfred ali alistair andre andreas
    andrew angus anthony anton antonio archibald arnold arthur august axel barnaby barry bartholomew basil ben benedict
    benjamin bernard bill bjorn bob boris brad brian bruce bruno carl carlos cedric charles christian christopher clarence
    claude clement clifford clive colin conrad craig curtis cyril damian dan daniel darren dave david dean dennis derek
    desmond diego dieter dimitri dmitri dominic donald douglas duncan earl edgar edmund eduardo edward edwin elias elijah
    emil enrique eric erik ernest ethan eugene ezra felix ferdinand fernando fergus finn francesco francisco francois frank
    franz fred frederick fritz gabriel gareth gary gaston geoffrey george gerald gerard gilbert giovanni giuseppe glenn
    gordon graham grant greg gregory guido gunther gustav guy hamish hans harold harry harvey hassan hector heinrich helmut
    henri henry herbert herman horace howard hubert hugh hugo humphrey ian ibrahim igor isaac ivan jack jacob jacques jake
    james jan jasper javier jeff jeffrey jeremy jerome jim joe john jonas jonathan jorge jose josef joseph joshua juan
    julian julius jurgen karl keith ken kenneth kevin klaus kurt lars laurence lawrence leo leon leonard leopold lewis liam
    lionel lloyd lorenzo louis lucas luigi luis luke magnus malcolm manuel marc marcel marco marcus mario mark martin marvin
    matthew maurice max maxwell michael miguel mike milton mohammed muhammad nathan nathaniel neil nicholas nick nigel
    nikolai noah norman oleg oliver omar oscar osman otto owen pablo patrick paul pedro percy peter philip pierre quentin
    rafael ralph ramon randolph raymond reginald reinhard richard robert roberto roderick rodney roger roland ronald rory
    rudolf rupert russell samuel saul sean sebastian sergei sergio seth sidney siegfried sigmund simon stanley stefan stephen
    steve steven stuart sven terence theodore thomas tim timothy tobias tom tomas tony trevor ulrich victor vincent vladimir
    wallace walter warren werner wilfred wilhelm william winston wolfgang xavier yusuf zachary`,
} as const

/**
 * Taken from the keys of the lists, so it is "female" or "male" now, and a further list would
 * widen it without a change here. Code that handles each Gender by name would then have to deal
 * with the new one.
 */
export type Gender = keyof typeof names

/**
 * Turns the lists round, from name to gender, once when the module loads, so that a lookup needn't
 * search the text: "ines" gives "female", and "quill", which is in neither list, gives undefined.
 * Undefined means that the name tells nothing, so callers need another hint or a default. Keys are
 * single words in lower case and without accents, so a caller has to bring a name into that form
 * first: "Ines" or "josé" would find nothing. If a name were put into both lists, the later one,
 * male, would win, because a Map keeps the last value for a key.
 */
export const genderOfName: ReadonlyMap<string, Gender> = new Map(
  (Object.keys(names) as Gender[]).flatMap((gender) =>
    names[gender].split(/\s+/).map((name): [string, Gender] => [name, gender]),
  ),
)
