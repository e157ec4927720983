const ofChecks = (name: string): string[] => Array.from({ length: 10 }, (_, place) => `${name}${place + 1}`);

/**
 * Where people write down their work, in records that a colleague may delete meanwhile. Much of the rest is worked out
 * by the app, or noted by the office.
 */
export const enteredCells: Readonly<Record<string, readonly string[]>> = {
  Remcost:
    `rcstart rcfinish rcbreaks rcact rcqty rcest rcno rcdesc rccomments rcitemcomment rcroom rccondition rccurrentcondition
    rcinsvalue rcserial rcbarcode rcmarktypeall rcmissing rclocation rccube rclbs rckgs rcpacktypelist rcout rcextra rcunits`
      .split(/\s+/)
      .concat(ofChecks('rcmarkoff'), ofChecks('rcmarkcomment')),
  Diary: ['ddonsite', 'ddtime', 'ddfinish', 'ddbreak', 'ddcomment', 'dddebrief', 'ddclientcomments', 'ddcrewcomments'],
};
