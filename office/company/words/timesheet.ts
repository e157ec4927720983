/**
 * Words for the timesheet, its expenses and leave requests, with English before the bar and German
 * after it. "Labour", "Vehicles" and "Copy" also stand in other word lists with the same German,
 * so a new wording here needs the same change there to stay alike.
 */
export default `
Timesheet|Stundenzettel
All Days|Alle Tage
Labour|Personal
Vehicles|Fahrzeuge
Copy|Kopieren
Copy to All Records|Auf alle übertragen
Copy to Selected Records|Auf einige übertragen
OnSite|Vor Ort
Start|Beginn
Break|Pause
Finish|Ende
Actual|Ist
Select Action|Einsatz wählen
Select|Wählen
Selected|Gewählt
Booked for %1|Gebucht für den %1
Resource|Ressource
Resources|Ressourcen
Continue Overnight?|Über Nacht?
Do you wish for this action to continue overnight, into the next day?|Geht dieser Einsatz über Mitternacht hinaus?
Do you want to update diary times with these values?|Sollen diese Zeiten auch für den Einsatz gelten?
No Timesheet Records match the current search criteria|Dazu sind keine Zeiten erfasst
Add Expense|Auslage erfassen
No expenses have been entered on this device.|Auf diesem Gerät sind keine Auslagen erfasst.
Request Leave|Urlaub beantragen
Only the office can change these details.|Diese Angaben kann nur das Büro ändern.
`;
