/**
 * Holds the English and German wording for recording hours, expenses and leave, one entry per line
 * with the bar between the languages. Many entries belong together as a short title and a longer
 * question, such as "Continue Overnight?" and the sentence asking about the next day, so a change
 * to one should keep the other fitting. The mark %1 may move within a sentence: with Auslage as
 * its value, "%1 Sent Successfully" becomes "Gesendet: Auslage", which spares the German any
 * agreement with the inserted word. Lab. and Veh. are abbreviated in both languages. Full stops
 * vary between the English texts and are part of them.
 */
export default `
Copy to All Records|Auf alle übertragen
Copy to Selected Records|Auf einige übertragen
OnSite|Vor Ort
Break|Pause
Resource|Ressource
Continue Overnight?|Über Nacht?
Do you wish for this action to continue overnight, into the next day?|Geht dieser Termin über Mitternacht hinaus?
Do you want to update diary times with these values?|Sollen diese Zeiten auch für den Termin gelten?
No Timesheet Records match the current search criteria|Dazu sind keine Zeiten erfasst
Add Expense|Auslage erfassen
No expenses have been entered on this device.|Auf diesem Gerät sind keine Auslagen erfasst.
Request Leave|Urlaub beantragen
Only the office can change these details.|Diese Angaben kann nur das Büro ändern.
There are no operational diary records to allocate time to|Es gibt keinen Termin, auf den sich Zeiten buchen lassen
Action Cancelled|Abgebrochen
Please select an Employee to add time to first|Bitte wählen Sie zuerst den Mitarbeiter, für den Sie Zeiten buchen
Select Record|Eintrag wählen
Update Diary record?|Termin ändern?
Some labour items for this diary action have conflicting values. Do you wish to update these items as well?|Einige Mitarbeiter dieses Termins haben andere Zeiten. Sollen auch diese geändert werden?
Update all labour items?|Für alle Mitarbeiter ändern?
Please select a Record to Edit first|Bitte wählen Sie zuerst den Eintrag, den Sie bearbeiten möchten
Please select a record to copy first|Bitte wählen Sie zuerst den Eintrag, den Sie kopieren möchten
The times are saved, but the message about them was not sent.|Die Zeiten sind gespeichert, aber die Nachricht darüber wurde nicht gesendet.
Not Sent|Nicht gesendet
Expense|Auslage
Employee Code|Kürzel des Mitarbeiters
Date of Expense|Datum der Auslage
Fuel, Parking, etc.|Kraftstoff, Parken usw.
Value of Expense|Betrag der Auslage
Details of the expense|Näheres zur Auslage
Annual Leave|Jahresurlaub
Leave cannot be requested from this device. Please ask the office.|Urlaub lässt sich auf diesem Gerät nicht beantragen. Bitte fragen Sie im Büro.
Leave Type|Art des Urlaubs
Date From|Datum von
Date To|Datum bis
There is nothing more to add.|Es gibt nichts mehr hinzuzufügen.
Please select a Line first|Bitte wählen Sie zuerst eine Zeile
Select Line|Zeile wählen
No hours of yours are on this device.|Auf diesem Gerät sind keine Stunden von Ihnen.
This job has no such resources yet.|Dieser Auftrag hat noch keine solchen Ressourcen.
Lab.|Pers.
Veh.|Fahrz.
%1 Sent Successfully|Gesendet: %1
Please enter the day on which it was paid.|Bitte den Tag eintragen, an dem bezahlt wurde.
`;
