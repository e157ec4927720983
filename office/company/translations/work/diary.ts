/**
 * Carries the German for the diary, its tasks and the job details beside them, one English and
 * German pair to a line, split by a pipe. "Diary" has two renderings: a single entry is "Termin",
 * as in the question about resetting it to started, while the diary as a whole is "Kalender".
 * Estimated figures read "geplant" and actual hours "geleistet", which keeps the two hour columns
 * apart when both are abbreviated in English. "Collection" here means collecting money, "Inkasso",
 * unlike the goods sense of "Collected" in the editor texts, so wording should not be copied
 * between them.
 */
export default `
Diary Summary|Terminübersicht
This Week|Diese Woche
Last Week|Letzte Woche
Next Week|Nächste Woche
Days|Tage
Complete|Erledigte
Start|Start
Out of date|Veraltet
Labour Unconfirmed|Personal nicht bestätigt
No Tasks|Keine Aufgaben
No Tasks match the current search criteria|Zu dieser Suche gibt es keine Aufgaben
Search set to show All Tasks|Alle Aufgaben werden gezeigt
Search set to show Incomplete Tasks Only|Nur offene Aufgaben werden gezeigt
The diary could not be updated|Der Kalender konnte nicht aktualisiert werden
Uncomplete Diary?|Termin wieder öffnen?
Are you sure you wish to reset the Diary Status to Started?|Soll der Termin wirklich wieder als begonnen gelten?
Update from Brantlow?|Aus Brantlow aktualisieren?
This job is out of date. Would you like to update it from Brantlow before continuing?|Dieser Auftrag ist veraltet. Möchten Sie ihn zuerst aus Brantlow aktualisieren?
Please choose an entry in the diary first.|Bitte wählen Sie zuerst einen Termin im Kalender.
Add Task|Aufgabe hinzufügen
Task|Aufgabe
Start Time|Beginn
OnSite Time|Vor Ort
Est Hours|Geplante Stunden
Hours (Est)|Stunden (geplant)
Hours (Act)|Stunden (geleistet)
Labour (Est)|Personal (geplant)
Vehicles (Est)|Fahrzeuge (geplant)
Assigned|Zugeteilt
Diary Branch|Niederlassung des Termins
Crew Instructions|Hinweise fürs Team
Additional Notes|Weitere Notizen
Total No. of items|Stücke insgesamt
Packages|Packstücke
Packed|Verpackt
Unpacked|Unverpackt
Desc|Beschreibung
Container|Behälter
Time of task|Uhrzeit der Aufgabe
Estimated Duration of task|Geplante Dauer
Actual Duration of task|Tatsächliche Dauer
Brief comments about task|Kurze Bemerkung
Details of task|Näheres zur Aufgabe
Removal|Umzug
Removal Number|Auftragsnummer
File Number|Aktenzeichen
Job Branch|Niederlassung des Auftrags
Coordinator|Disposition
Biller|Rechnung an
Additional|Weiteres
Collection|Inkasso
Bill Collection|Inkasso der Rechnung
Insurance|Versicherung
`;
